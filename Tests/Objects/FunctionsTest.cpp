#include "FatalError.h"
#include "ReflectedTypes.h"

#include "Async/ParallelFor.h"
#include "Content/ContentClassBuilder.h"
#include "Core/TestHooks.h"
#include "Engine/BlueprintGeneratedClass.h"
#include "UObject/ObjectIterator.h"
#include "UObject/Package.h"
#include "UObject/Property.h"
#include "UObject/Script.h"
#include "UObject/ScriptCalls.h"

#include <atomic>
namespace
{
	/** Returns a content class that overrides the events for pings, idling and use. */
	UClass* LoadPingClass()
	{
		static UClass* const type = FContentClassBuilder(TEXT("/Game/Test/BP_Ping"), UReflectedObject::StaticClass())
										.Override(TEXT("OnPing"),
											[](UReflectedObject* self, int32 count, FString& outText)
											{
												const UFunction* const script = FFrame::GetCurrent()->Node;
												struct
												{
													int32 Count;
													FString Text;
													FString ReturnValue;
												} native{count, FString(), FString()};
												script->GetSuperFunction()->Invoke(self, &native);
												outText = script->GetPathName();
												return TEXT("content ") + native.ReturnValue;
											})
										.Override(TEXT("OnIdle"),
											[](UReflectedObject*, FString& text)
											{
												text += TEXT("!");
												return 4;
											})
										.Override(TEXT("Use"),
											[](UReflectedObject*, int32 strength, FString& outAnswer)
											{
												outAnswer = TEXT("used");
												return -strength;
											})
										.Load();
		return type;
	}
}

TEST(Functions, ContentOverridesNativeEvents)
{
	FString text;
	UReflectedObject* const native = NewObject<UReflectedObject>();
	EXPECT_EQ(native->OnPing(1, text), TEXT("2!"));
	EXPECT_EQ(text, TEXT("base"));
	EXPECT_EQ(native->OnIdle(text), 0);
	EXPECT_EQ(text, TEXT("base"));

	UReflectedObject* const content = NewObject<UReflectedObject>(nullptr, LoadPingClass());
	EXPECT_EQ(content->OnPing(1, text), TEXT("content 2!"));
	EXPECT_EQ(text, TEXT("/Game/Test/BP_Ping.BP_Ping_C:OnPing"));
	EXPECT_EQ(content->OnIdle(text), 4);
	EXPECT_EQ(text, TEXT("/Game/Test/BP_Ping.BP_Ping_C:OnPing!"));
}

TEST(Functions, ConstructorsSeeWhatContentOverrides)
{
	EXPECT_FALSE(NewObject<UReflectedObject>()->bIsOnPingOverridden);
	EXPECT_TRUE(NewObject<UReflectedObject>(nullptr, LoadPingClass())->bIsOnPingOverridden);
	EXPECT_TRUE(GetDefault<UReflectedObject>(LoadPingClass())->bIsOnPingOverridden);
}

TEST(Functions, CanBeFoundAndCalledByName)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	EXPECT_FALSE(object->FindFunction("Nothing"));
	UFunction* const add = object->FindFunction("ADD");
	ASSERT_TRUE(add);
	struct
	{
		int32 A, B, Result;
	} block{3, 4, 0};
	object->ProcessEvent(add, &block);
	EXPECT_EQ(block.Result, 7);
	EXPECT_EQ(add->GetPathName(), TEXT("/Script/ObjectsTests.ReflectedObject:Add"));
	EXPECT_EQ(add->GetReturnProperty()->GetName(), TEXT("ReturnValue"));
	EXPECT_EQ(add->GetReturnProperty()->GetPathName(), TEXT("/Script/ObjectsTests.ReflectedObject:Add.ReturnValue"));
}

TEST(Functions, ScriptCannotCallAuthorityFunctionsWithoutAuthority)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	object->Callspace = FunctionCallspace::Absorbed;
	UFunction* const decide = object->FindFunction("Decide");
	object->ProcessEvent(decide, nullptr);
	EXPECT_EQ(object->Calls.Num(), 1);
	const FFrame script(decide, object);
	object->ProcessEvent(decide, nullptr);
	EXPECT_EQ(object->Calls.Num(), 1);

	int32 block[2] = {};
	object->ProcessEvent(object->FindFunction("Measure"), block);
	EXPECT_EQ(block[0], 77);
}

TEST(Functions, CanBeCalledFromTheConsole)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	FLogCapture output;
	const struct
	{
		const TCHAR* Line;
		bool Taken;
		const TCHAR* Call;
	} cases[] = {
		{TEXT("Remember True 5 Coal 2.5 Some ReflectedObject many words"), true,
			TEXT("1 5 9 2.5 Some ReflectedObject 'many words'")},
		{TEXT("\"remember\" 0 -1 iron 1 \"A B\" /Script/ObjectsTests.ReflectedBase \"one word\""), true,
			TEXT("0 -1 2 1 A B ReflectedBase 'one word'")},
		{TEXT("Remember 1"), true, TEXT("1 0 0 0 None None ''")},
		{TEXT("Remember 1 many"), true, nullptr},
		{TEXT("Double 4"), false, nullptr},
		{TEXT("Nothing"), false, nullptr},
		{TEXT(""), false, nullptr},
	};
	for (const auto& [line, taken, call] : cases)
	{
		object->Calls.Reset();
		EXPECT_EQ(object->ProcessConsoleExec(line, output, nullptr), taken) << FString(line);
		EXPECT_EQ(object->Calls.Num() ? object->Calls[0] : FString(), call ? call : TEXT("")) << FString(line);
	}
	EXPECT_TRUE(output.Contains(TEXT("Remember: 'many' is no value for number (int32)")));
	EXPECT_TRUE(object->CallFunctionByNameWithArguments(TEXT("Double 4"), output, nullptr, true));
}

TEST(Functions, CallspaceDecidesWhetherRemoteCallsRunOrAreSent)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	FTestStack stack;
	stack.Hidden.SetNum(2);
	const struct
	{
		int32 Callspace;
		const TCHAR* Calls;
	} cases[] = {
		{FunctionCallspace::Absorbed, TEXT("")},
		{FunctionCallspace::Remote, TEXT("sent Server_Press")},
		{FunctionCallspace::Local, TEXT("pressed 3, hidden 2")},
		{FunctionCallspace::Local | FunctionCallspace::Remote, TEXT("sent Server_Press;pressed 3, hidden 2")},
	};
	for (const auto& [callspace, calls] : cases)
	{
		object->Calls.Reset();
		object->Callspace = callspace;
		object->Server_Press(stack, 3);
		EXPECT_EQ(FString::Join(object->Calls, TEXT(";")), calls);
	}

	RPC_ResetLastFailedReason();
	object->Calls.Reset();
	object->Callspace = FunctionCallspace::Local;
	object->Server_Press(stack, 100);
	EXPECT_EQ(object->Calls.Num(), 0);
	EXPECT_EQ(FString(RPC_GetLastFailedReason()), TEXT("Server_Press_Validate"));
	RPC_ResetLastFailedReason();
}

TEST(Functions, EventsRunOnManyThreads)
{
	UReflectedObject* const native = NewObject<UReflectedObject>();
	UReflectedObject* const content = NewObject<UReflectedObject>(nullptr, LoadPingClass());
	std::atomic<int32> right = 0;
	ParallelFor(TEXT("Events"), 2000, 1,
		[&](int32 index)
		{
			FString text;
			const bool isContent = index % 2 != 0;
			const FString answer = (isContent ? content : native)->OnPing(index, text);
			right += answer == (isContent ? TEXT("content ") : TEXT("")) + FString::FromInt(index + 1) + TEXT("!");
		});
	EXPECT_EQ(right, 2000);
}

TEST(Interfaces, CanBeImplementedNativelyOrByContent)
{
	UReflectedObject* const native = NewObject<UReflectedObject>();
	UReflectedObject* const overriding = NewObject<UReflectedObject>(nullptr, LoadPingClass());
	UObject* const contentOnly = NewObject<UObject>(nullptr,
		FContentClassBuilder(TEXT("/Game/Test/BP_Usable"), UObject::StaticClass()).Implements(UTestUsable::StaticClass()).Load());

	FString answer;
	EXPECT_EQ(ITestUsable::Execute_Use(native, 2, answer), 20);
	EXPECT_EQ(answer, native->GetName());
	EXPECT_EQ(ITestUsable::Execute_Use(overriding, 2, answer), -2);
	EXPECT_EQ(ITestUsable::Execute_Use(contentOnly, 2, answer), 0);
	EXPECT_EQ(answer, TEXT("used"));

	EXPECT_EQ(Cast<ITestLockable>(native), static_cast<ITestLockable*>(native));
	EXPECT_EQ(Cast<ITestUsable>(native), static_cast<ITestUsable*>(native));
	EXPECT_EQ(Cast<UReflectedObject>(static_cast<ITestUsable*>(native)), native);
	EXPECT_FALSE(Cast<ITestUsable>(contentOnly));
	EXPECT_TRUE(contentOnly->Implements<UTestUsable>());
	EXPECT_FALSE(contentOnly->Implements<UTestLockable>());

	const char* const condition = "O->GetClass()->ImplementsInterface(UTestUsable::StaticClass())";
	EXPECT_FATAL(ITestUsable::Execute_Use(GetTransientPackage(), 1, answer), condition);
	EXPECT_FATAL(ITestUsable::Execute_Use(nullptr, 1, answer), condition);

	TScriptInterface<ITestUsable> reference = native;
	EXPECT_TRUE(reference);
	reference = GetTransientPackage();
	EXPECT_FALSE(reference.GetObject());
	reference = contentOnly;
	EXPECT_EQ(reference.GetObject(), contentOnly);
	EXPECT_FALSE(reference);
}

TEST(Classes, KnowTheirParentsAndDerivedClasses)
{
	UClass* const content = LoadPingClass();
	EXPECT_TRUE(content->IsChildOf(UReflectedBase::StaticClass()));
	EXPECT_FALSE(UReflectedBase::StaticClass()->IsChildOf(content));
	EXPECT_EQ(GetParentNativeClass(content), UReflectedObject::StaticClass());
	TArray<UClass*> derived;
	GetDerivedClasses(UReflectedBase::StaticClass(), derived);
	EXPECT_EQ(derived[0], UReflectedObject::StaticClass());
	EXPECT_TRUE(derived.Contains(content));
	int32 met = 0;
	for (TObjectIterator<UClass> type; type; ++type)
	{
		met += *type == content || *type == UReflectedObject::StaticClass();
	}
	EXPECT_EQ(met, 2);
	EXPECT_TRUE(content->HasAnyClassFlags(CLASS_CompiledFromBlueprint));
	EXPECT_FALSE(UReflectedObject::StaticClass()->HasAnyClassFlags(CLASS_Abstract));
	EXPECT_TRUE(UReflectedObject::StaticClass()->HasAnyClassFlags(CLASS_Config));
	EXPECT_TRUE(GetDefault<UReflectedBase>());

	// A class that does not derive from the declared one is stored, but reads as null.
	const TSubclassOf<UReflectedObject> foreign = UPackage::StaticClass(), none, own = content;
	EXPECT_FALSE(foreign.Get());
	EXPECT_EQ(foreign, none);
	EXPECT_EQ(GetTypeHash(foreign), GetTypeHash(none));
	EXPECT_EQ(own->GetName(), TEXT("BP_Ping_C"));

	EXPECT_FATAL(CastChecked<UReflectedObject>(GetTransientPackage()), "to ReflectedObject failed");
	EXPECT_FATAL(CastChecked<UReflectedObject>(static_cast<UObject*>(nullptr)), "Cast of nullptr to ReflectedObject failed");
	EXPECT_FALSE(CastChecked<UReflectedObject>(static_cast<UObject*>(nullptr), ECastCheckedType::NullAllowed));
}

TEST(ScriptDelegates, CallByNameInOrderOfBinding)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	UReflectedObject* const a = NewObject<UReflectedObject>();
	UReflectedObject* const b = NewObject<UReflectedObject>();
	EXPECT_FALSE(object->Counter.IsBound());
	object->Counter.BindDynamic(a, &UReflectedObject::Double);
	EXPECT_EQ(object->Counter.Execute(21), 42);
	EXPECT_EQ(object->Counter.GetFunctionName(), "Double");

	object->OnChanged.AddDynamic(a, &UReflectedObject::HandleChanged);
	object->OnChanged.AddDynamic(a, &UReflectedObject::HandleChanged);
	object->OnChanged.AddDynamic(b, &UReflectedObject::HandleChanged);
	object->OnChanged.AddUniqueDynamic(b, &UReflectedObject::HandleChanged);
	object->OnChanged.Broadcast(3, TEXT("x"));
	EXPECT_EQ(a->Calls.Num(), 2);
	EXPECT_EQ(b->Calls.Num(), 1);
	EXPECT_EQ(b->Calls[0], TEXT("3 x"));

	// An object that is being destroyed still counts as bound, but is not called.
	FScriptDelegate single;
	single.BindUFunction(b, "HandleChanged");
	b->MarkAsGarbage();
	EXPECT_FALSE(single.IsBound());
	EXPECT_FALSE(single.IsCompactable());
	object->OnChanged.Broadcast(3, TEXT("x"));
	EXPECT_EQ(b->Calls.Num(), 1);
	object->OnChanged.RemoveDynamic(a, &UReflectedObject::HandleChanged);
	EXPECT_TRUE(object->OnChanged.IsBound());
	object->OnChanged.RemoveAll(a);
	EXPECT_FALSE(object->OnChanged.IsBound());
}
