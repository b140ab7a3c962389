#include "Async/TaskGraphInterfaces.h"
#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Engine/AssetManager.h"
#include "Engine/LatentActionManager.h"
#include "Misc/ConfigCacheIni.h"
#include "ObjectTypes.h"
#include "Serialization/Archive.h"
#include "UObject/ConfigCheck.h"
#include "UObject/CoreRedirects.h"
#include "UObject/Package.h"
#include "UObject/ReferenceCollector.h"

#include <gtest/gtest.h>

TEST(SoftReferences, FindLoadedObjectsAndLoadOthersOnRequest)
{
	const FContentFolder folder(TEXT("/Soft/"));
	folder.Write(TEXT("Parts.json"), R"({ "Part": { "type": "TestPart", "Size": 2 } })");
	TSoftObjectPtr<UTestPart> soft(FSoftObjectPath(TEXT("/Soft/Part.Part")));
	const TSoftObjectPtr<UTestPart> same(FSoftObjectPath(TEXT("TestPart'/soft/PART.part'")));
	EXPECT_EQ(soft, same);
	EXPECT_EQ(GetTypeHash(soft), GetTypeHash(same));
	EXPECT_TRUE(soft.IsPending());
	const UTestPart* const part = soft.LoadSynchronous();
	ASSERT_NE(part, nullptr);
	EXPECT_EQ(same.Get(), part) << "found without loading";
	EXPECT_EQ(TSoftObjectPtr<UTestMachine>(soft.ToSoftObjectPath()).LoadSynchronous(), nullptr) << "another class";

	soft = FSoftObjectPath(TEXT("/Soft/Nothing.Nothing"));
	EXPECT_EQ(soft.Get(), nullptr) << "the old object is forgotten";
	EXPECT_EQ(soft.LoadSynchronous(), nullptr);
	EXPECT_EQ(soft.ToString(), TEXT("/Soft/Nothing.Nothing"));
	soft = nullptr;
	EXPECT_TRUE(soft.IsNull());

	const UTestMachine* const machine = NewObject<UTestMachine>(CreatePackage(TEXT("/Soft/Map")), TEXT("Map"));
	const FSoftObjectPath inner(machine->Engine);
	EXPECT_EQ(inner.ToString(), TEXT("/Soft/Map.Map:Engine"));
	EXPECT_EQ(inner.GetSubPathString(), TEXT("Engine"));
	EXPECT_EQ(inner.ResolveObject(), machine->Engine);
}

TEST(SoftReferences, LoadInTheBackground)
{
	const FContentFolder folder(TEXT("/Stream/"));
	folder.Write(TEXT("Parts.json"), R"({ "A": { "type": "TestPart" }, "B": { "type": "TestPart" } })");
	FStreamableManager& manager = UAssetManager::GetStreamableManager();
	const FSoftObjectPath a(TEXT("/Stream/A.A"));
	EXPECT_FALSE(manager.RequestAsyncLoad(FSoftObjectPath()).IsValid());

	UObject* loaded = nullptr;
	const TSharedPtr<FStreamableHandle> handle = manager.RequestAsyncLoad(a, FStreamableDelegate(), 0, false, true);
	EXPECT_TRUE(handle->BindCompleteDelegate(FStreamableDelegate::CreateLambda([&] { loaded = handle->GetLoadedAsset(); })));
	PumpGameThreadTasks();
	EXPECT_EQ(a.ResolveObject(), nullptr) << "stalled";
	handle->StartStalledHandle();
	EXPECT_EQ(loaded, nullptr) << "not within the call";
	PumpGameThreadTasks();
	EXPECT_NE(loaded, nullptr);
	EXPECT_EQ(loaded, a.ResolveObject());

	int32 calls = 0;
	manager.RequestAsyncLoad({a, FSoftObjectPath(TEXT("/Stream/B.B"))}, FStreamableDelegate::CreateLambda([&calls] { ++calls; }));
	manager.RequestAsyncLoad(a, FStreamableDelegate::CreateLambda([&calls] { calls += 10; }))->CancelHandle();
	PumpGameThreadTasks();
	EXPECT_EQ(calls, 1) << "nobody has to hold the handle";
}

TEST(Redirects, LoadRenamedClassesByTheirOldNames)
{
	const FContentFolder folder(TEXT("/Redirected/"));
	folder.Write(TEXT("New.json"), R"({ "BP_New": { "parent": "TestPart" } })");
	const FCoreRedirectObjectName oldName(TEXT("/Redirected/BP_Old.BP_Old_C"));
	const FCoreRedirectObjectName gone(TEXT("/Redirected/BP_Gone.BP_Gone_C"));
	const FString newPath = TEXT("/Redirected/BP_New.BP_New_C");
	EXPECT_EQ(LoadClass<UObject>(nullptr, *oldName.ToString()), nullptr);
	FCoreRedirects::AddRedirectList({{ECoreRedirectFlags::Type_Class, oldName, FCoreRedirectObjectName(newPath)},
										{ECoreRedirectFlags::Type_Class | ECoreRedirectFlags::Category_Removed, gone, {}}},
		TEXT("test"));
	EXPECT_EQ(FCoreRedirects::GetRedirectedName(ECoreRedirectFlags::Type_Class, oldName).ToString(), newPath);
	EXPECT_EQ(FCoreRedirects::GetRedirectedName(ECoreRedirectFlags::Type_Class, gone), gone);
	EXPECT_TRUE(FCoreRedirects::IsKnownMissing(gone, ECoreRedirectFlags::Type_Class));
	EXPECT_FALSE(FCoreRedirects::IsKnownMissing(oldName, ECoreRedirectFlags::Type_Class));
	const UClass* const loaded = LoadClass<UTestPart>(nullptr, *oldName.ToString());
	ASSERT_NE(loaded, nullptr);
	EXPECT_EQ(loaded->GetPathName(), newPath);
	FCoreRedirects::RemoveRedirectList(TEXT("test"));
	EXPECT_FALSE(FCoreRedirects::IsKnownMissing(gone, ECoreRedirectFlags::Type_Class));

	GConfig->SetArray(TEXT("CoreRedirects"), TEXT("ClassRedirects"),
		{FString::Printf(TEXT("(OldName=\"%s\",NewName=\"%s\")"), *oldName.ToString(), *newPath),
			FString::Printf(TEXT("(OldName=\"%s\",NewName=\"/Redirected/BP_Typo.BP_Typo_C\")"), *oldName.ToString())},
		GEngineIni);
	const FLogCapture log;
	CheckConfiguration();
	EXPECT_FALSE(log.Contains(TEXT("BP_Old")));
	EXPECT_TRUE(log.Contains(TEXT("there is no \"/Redirected/BP_Typo.BP_Typo_C\"")));
	GConfig->EmptySection(TEXT("CoreRedirects"), GEngineIni);
}

namespace
{
	/** Waits for a number of updates. Then it continues the script at its link, or only ends. */
	struct FCountdown : FPendingLatentAction
	{
		FCountdown(FLatentActionInfo info, int32 updates, bool triggers) : Info(info), Left(updates), bTriggers(triggers) {}
		void UpdateOperation(FLatentResponse& response) override
		{
			if (--Left == 0)
			{
				bTriggers ? response.FinishAndTriggerIf(true, Info.ExecutionFunction, Info.Linkage, Info.CallbackTarget.Get())
						  : response.DoneIf(true);
			}
		}

		FLatentActionInfo Info;
		int32 Left;
		bool bTriggers;
	};
}

TEST(LatentActions, ContinueTheScriptWhenFinished)
{
	FCallRecorder calls;
	UClass* const type =
		FContentClassBuilder(TEXT("/Game/Test/BP_Waiting"), UTestPart::StaticClass())
			.AddFunction(TEXT("GoOn"), calls.Record(), UTestPart::StaticClass()->FindFunctionByName(TEXT("Resume")))
			.Load();
	UObject* const target = NewObject<UTestPart>(GetTransientPackage(), type);
	UObject* const dying = NewObject<UTestPart>(GetTransientPackage(), type);
	FLatentActionManager manager;
	manager.AddNewAction(target, 1, new FCountdown({5, 1, TEXT("GoOn"), target}, 2, true));
	manager.AddNewAction(target, 2, new FCountdown({6, 2, TEXT("GoOn"), target}, 1, false));
	manager.AddNewAction(dying, 1, new FCountdown({7, 1, TEXT("GoOn"), dying}, 1, true));
	EXPECT_NE(manager.FindExistingAction<FCountdown>(target, 1), nullptr);
	EXPECT_EQ(manager.FindExistingAction<FCountdown>(target, 3), nullptr);
	dying->MarkAsGarbage();
	manager.ProcessLatentActions(0.1f);
	EXPECT_EQ(manager.GetNumActionsForObject(target), 1);
	EXPECT_TRUE(calls.Calls.IsEmpty());
	manager.ProcessLatentActions(0.1f);
	EXPECT_EQ(FString::Join(calls.Calls, TEXT(";")), TEXT("GoOn(5)"));
	EXPECT_EQ(manager.GetNumActionsForObject(target), 0);
	UnloadContent(TEXT("/Game/Test/BP_Waiting"));
}

TEST(ReferenceFinder, ListsReferencesInAFixedOrder)
{
	// The order is: properties of the most derived class first, each object once, and then what AddReferencedObjects() reports.
	UTestHolder* const holder = NewObject<UTestHolder>();
	TArray<UObject*> parts;
	for (int32 count = 0; count < 5; ++count)
	{
		parts.Add(NewObject<UTestPart>());
	}
	holder->Reported = {parts[4], parts[0]};
	holder->Loads.SetNum(1);
	holder->Loads[0].Object = parts[3];
	holder->List = {parts[2], nullptr, parts[1]};
	holder->Single = parts[0];
	holder->Pair[1] = parts[1];
	holder->Weak = NewObject<UTestPart>();
	TArray<UObject*> found;
	FReferenceFinder(found).FindReferences(holder);
	EXPECT_EQ(found, (TArray<UObject*>{parts[0], parts[1], parts[2], parts[3], parts[4]}));

	// A value may report its references by serializing itself.
	struct FValue
	{
		UObject* Object;
		int32 Number;
	} value{parts[0], 1};
	found.Reset();
	FReferenceFinder finder(found);
	finder.GetReferenceArchive() << value.Object << value.Number;
	EXPECT_EQ(found, TArray<UObject*>{parts[0]});
}
