#include "FatalError.h"
#include "ReflectedTypes.h"

#include "Core/TestHooks.h"
#include "Math/Vector.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "UObject/NoExportTypes.h"
#include "UObject/Property.h"
#include "UObject/StructOnScope.h"

namespace
{
	FString NamesOf(const UStruct* type)
	{
		TArray<FString> names;
		for (TFieldIterator<FProperty> property(type); property; ++property)
		{
			names.Add(property->GetName());
		}
		return FString::Join(names, TEXT(" "));
	}

	template <typename T = FProperty>
	T* Find(const TCHAR* name)
	{
		return FindFProperty<T>(UReflectedObject::StaticClass(), name);
	}

	FString Export(const TCHAR* name, const UReflectedObject* object, uint32 portFlags = PPF_None)
	{
		FString text;
		Find(name)->ExportTextItem(text, Find(name)->ContainerPtrToValuePtr(object), nullptr, nullptr, portFlags);
		return text;
	}

	bool Import(const TCHAR* name, UReflectedObject* object, const TCHAR* text)
	{
		return Find(name)->ImportText(text, Find(name)->ContainerPtrToValuePtr(object), object, PPF_None) != nullptr;
	}
}

TEST(Properties, AreWalkedFromTheMostDerivedClassInOrderOfDeclaration)
{
	EXPECT_EQ(
		NamesOf(UReflectedObject::StaticClass()), TEXT("bFirst bSecond bWhole Tiny Large Fraction Ore Purity Name Words Stack "
													   "Friend Pair Kind Weak Soft SoftKind Usable Stacks "
													   "Options Keys Ores Counter OnChanged Last Secret BaseNumber Shared"));
	EXPECT_EQ(NamesOf(FTestTallStack::StaticStruct()), TEXT("Owner Count Label Sizes"));
	EXPECT_EQ(NamesOf(UReflectedObject::StaticClass()->FindFunctionByName("Add")), TEXT("a b ReturnValue"));
}

TEST(Properties, ExposeTheirTypeAndFlags)
{
	EXPECT_TRUE(Find<FObjectProperty>(TEXT("Friend")));
	EXPECT_TRUE(Find<FObjectProperty>(TEXT("Kind")));
	EXPECT_EQ(Find<FClassProperty>(TEXT("Kind"))->MetaClass, UReflectedBase::StaticClass());
	for (const TCHAR* name : {TEXT("Weak"), TEXT("Soft"), TEXT("SoftKind"), TEXT("Usable")})
	{
		EXPECT_FALSE(Find<FObjectProperty>(name)) << FString(name);
	}
	EXPECT_EQ(Find<FNumericProperty>(TEXT("Purity"))->GetIntPropertyEnum(), StaticEnum<ETestPurity>());
	EXPECT_EQ(Find<FEnumProperty>(TEXT("Ore"))->GetUnderlyingProperty()->GetClass()->GetName(), TEXT("ByteProperty"));
	EXPECT_EQ(Find<FArrayProperty>(TEXT("Stacks"))->Inner->GetFullName(),
		TEXT("StructProperty /Script/ObjectsTests.ReflectedObject:Stacks"));
	EXPECT_EQ(Find(TEXT("Pair"))->ArrayDim, 2);
	EXPECT_EQ(Find(TEXT("Pair"))->RepNotifyFunc, "OnRep_Pair");
	EXPECT_TRUE(Find(TEXT("bWhole"))->HasAllPropertyFlags(CPF_SaveGame | CPF_Edit));
	EXPECT_TRUE(Find(TEXT("Options"))->SameType(Find(TEXT("Options"))));
	EXPECT_FALSE(Find(TEXT("Options"))->SameType(Find(TEXT("Keys"))));
}

TEST(Properties, SettingABitfieldKeepsNeighboringBits)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	object->bFirst = true;
	Find<FBoolProperty>(TEXT("bSecond"))->SetPropertyValue_InContainer(object, true);
	Find<FBoolProperty>(TEXT("bFirst"))->SetPropertyValue_InContainer(object, false);
	EXPECT_FALSE(object->bFirst);
	EXPECT_TRUE(object->bSecond);
}

TEST(Properties, ReplicatedPropertiesAreNumberedFromTheBaseClassOn)
{
	UClass* const type = UReflectedObject::StaticClass();
	type->SetUpRuntimeReplicationData();
	ASSERT_EQ(type->ClassReps.Num(), 4);
	EXPECT_EQ(int32(UReflectedObject::ENetFields_Private::Last), 3);
	EXPECT_EQ(Find(TEXT("Last"))->RepIndex, 3);
	EXPECT_EQ(type->ClassReps[2].Property, Find(TEXT("Pair")));
	EXPECT_EQ(type->ClassReps[2].Index, 1);
}

TEST(Properties, RefuseObjectsOfAnotherClass)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	UObject* const stranger = GetTransientPackage();
	for (const TCHAR* name : {TEXT("Friend"), TEXT("Kind"), TEXT("SoftKind")})
	{
		Find<FObjectPropertyBase>(name)->SetObjectPropertyValue_InContainer(object, stranger);
		EXPECT_FALSE(Find<FObjectPropertyBase>(name)->GetObjectPropertyValue_InContainer(object)) << FString(name);
	}
	Find<FObjectPropertyBase>(TEXT("Kind"))->SetObjectPropertyValue_InContainer(object, UReflectedObject::StaticClass());
	EXPECT_EQ(object->Kind.Get(), UReflectedObject::StaticClass());
}

TEST(Properties, ExportedTextImportsAsTheSameValue)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	UReflectedObject* const other = NewObject<UReflectedObject>();
	object->Stack.Label = TEXT("two \"words\", more)");
	object->Stacks.SetNum(2);
	object->Stacks[1].Count = -4;
	object->Options.Add(TEXT("QP.VideoQuality"), 3);
	object->Options.Add(TEXT("conveyor.UseExperimental"), 0);
	object->Ores = {ETestOre::Coal, ETestOre::Iron};
	object->Kind = UReflectedObject::StaticClass();
	object->Friend = other;
	object->Soft = TSoftObjectPtr<UObject>(FSoftObjectPath(TEXT("/Game/Not/There.There")));
	object->Words = FText::FromString(TEXT("a b"));

	const struct
	{
		const TCHAR* Name;
		const TCHAR* Text;
	} cases[] = {
		{TEXT("bWhole"), TEXT("True")},
		{TEXT("Tiny"), TEXT("-3")},
		{TEXT("Large"), TEXT("9223372036854775808")},
		{TEXT("Fraction"), TEXT("0.1")},
		{TEXT("Ore"), TEXT("Copper")},
		{TEXT("Purity"), TEXT("TP_Rich")},
		{TEXT("Name"), TEXT("Some Name")},
		{TEXT("Words"), TEXT("a b")},
		{TEXT("Stack"), TEXT("(Count=1,Label=\"two \\\"words\\\", more)\",Sizes[0]=0.5,Sizes[1]=2.0)")},
		{TEXT("Stacks"),
			TEXT("((Count=1,Label=\"\",Sizes[0]=0.5,Sizes[1]=2.0),(Count=-4,Label=\"\",Sizes[0]=0.5,Sizes[1]=2.0))")},
		{TEXT("Options"), TEXT("((\"QP.VideoQuality\", 3),(\"conveyor.UseExperimental\", 0))")},
		{TEXT("Ores"), TEXT("(Coal,Iron)")},
		{TEXT("Kind"), TEXT("/Script/ObjectsTests.ReflectedObject")},
		{TEXT("Soft"), TEXT("/Game/Not/There.There")},
		{TEXT("Usable"), TEXT("None")},
	};
	UReflectedObject* const copy = NewObject<UReflectedObject>();
	for (const auto& [name, text] : cases)
	{
		EXPECT_EQ(Export(name, object), text);
		EXPECT_TRUE(Import(name, copy, text)) << FString(text);
		EXPECT_TRUE(Find(name)->Identical_InContainer(object, copy)) << Export(name, copy);
	}
	EXPECT_TRUE(Import(TEXT("Friend"), copy, *Export(TEXT("Friend"), object)));
	EXPECT_EQ(copy->Friend, other);
}

TEST(Properties, RejectInvalidTextOnImport)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	object->Options.Add(TEXT("kept"), 1);
	const struct
	{
		const TCHAR* Name;
		const TCHAR* Text;
		const TCHAR* Result;
	} cases[] = {
		{TEXT("Stack"), TEXT(" ( Old = (1,\"a)\"), Sizes(1) = 3 , Count=5 )"),
			TEXT("(Count=5,Label=\"\",Sizes[0]=0.5,Sizes[1]=3.0)")},
		{TEXT("Ore"), TEXT("etestore::coal"), TEXT("Coal")},
		{TEXT("Kind"), TEXT("Class'/Script/ObjectsTests.ReflectedObject'"), TEXT("/Script/ObjectsTests.ReflectedObject")},
		{TEXT("Kind"), TEXT("/Script/Engine.Package"), TEXT("None")},
		{TEXT("Tiny"), TEXT("1e2"), TEXT("100")},
		{TEXT("Tiny"), TEXT("+7.0"), TEXT("7")},
		{TEXT("Fraction"), TEXT("1e-999"), TEXT("0.0")},
		{TEXT("Words"), TEXT("NSLOCTEXT(\"A\",\"b\",\"c, \\\"d\\\"\")"), TEXT("NSLOCTEXT(\"A\", \"b\", \"c, \\\"d\\\"\")")},
		{TEXT("Words"), TEXT("loctable(\"General_UI\", \"Some/Key\")"), TEXT("LOCTABLE(\"General_UI\", \"Some/Key\")")},
		{TEXT("Stack"), TEXT("(Count=6,Label=\"open)"), nullptr},
		{TEXT("Stack"), TEXT("(Count 6)"), nullptr},
		{TEXT("Options"), TEXT("((\"a\", 1),(\"b\"))"), nullptr},
		{TEXT("Ore"), TEXT("Gold"), nullptr},
		{TEXT("Tiny"), TEXT("many"), nullptr},
		{TEXT("Tiny"), TEXT("300"), nullptr},
		{TEXT("Tiny"), TEXT("-1e30"), nullptr},
		{TEXT("Tiny"), TEXT("7.9"), nullptr},
		{TEXT("Tiny"), TEXT("5 apples"), nullptr},
		{TEXT("Large"), TEXT("-1"), nullptr},
		{TEXT("Fraction"), TEXT("1e999"), nullptr},
		{TEXT("Fraction"), TEXT("1,000"), nullptr},
		{TEXT("bWhole"), TEXT("3"), nullptr},
		{TEXT("bWhole"), TEXT("perhaps"), nullptr},
	};
	for (const auto& [name, text, result] : cases)
	{
		const FString before = Export(name, object);
		EXPECT_EQ(Import(name, object, text), result != nullptr) << FString(text);
		EXPECT_EQ(Export(name, object), result ? FString(result) : before) << FString(text);
	}
}

TEST(Properties, KeepMapEntriesWhoseKeysLoadAsNull)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	const FProperty* const keys = Find(TEXT("Keys"));
	for (int32 id = 1; id <= 3; ++id)
	{
		object->Keys.Add(NewObject<UReflectedObject>(), FTestKey{id});
	}

	// An archive that cannot write objects reads null for each key.
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes);
	keys->SerializeItem(writer, &object->Keys);
	FMemoryReader reader(bytes);
	UReflectedObject* const copy = NewObject<UReflectedObject>();
	keys->SerializeItem(reader, &copy->Keys);
	ASSERT_EQ(copy->Keys.Num(), 3);
	int32 id = 0;
	for (const auto& pair : copy->Keys)
	{
		EXPECT_FALSE(pair.Key);
		EXPECT_EQ(pair.Value.Id, ++id);
	}
}

TEST(Structs, AreCopiedCompletelyAndUseTheirOwnComparison)
{
	FTestStack source;
	source.Hidden = {1, 2, 3};
	const FStructOnScope target(FTestStack::StaticStruct());
	FTestStack& copy = *reinterpret_cast<FTestStack*>(const_cast<uint8*>(target.GetStructMemory()));
	EXPECT_EQ(copy.Sizes[1], 2);
	FTestStack::StaticStruct()->CopyScriptStruct(&copy, &source);
	EXPECT_EQ(copy.Hidden.Num(), 3);

	const FTestKey a{1, 5}, b{1, 6}, c{2, 5};
	const UScriptStruct* const keyType = FTestKey::StaticStruct();
	EXPECT_TRUE(keyType->CompareScriptStruct(&a, &b, 0));
	EXPECT_FALSE(keyType->CompareScriptStruct(&a, &c, 0));
	EXPECT_EQ(keyType->GetStructTypeHash(&a), 1u);

	const UScriptStruct* const vector = TBaseStructure<FVector>::Get();
	EXPECT_EQ(vector->GetPathName(), TEXT("/Script/Engine.Vector"));
	EXPECT_TRUE(vector->StructFlags & STRUCT_IsPlainOldData);
	EXPECT_FALSE(FTestTallStack::StaticStruct()->StructFlags & STRUCT_IsPlainOldData);
	FString text;
	const FVector value(1, 2.5, 0);
	vector->ExportText(text, &value, nullptr, nullptr, PPF_None);
	EXPECT_EQ(text, TEXT("(X=1.0,Y=2.5,Z=0.0)"));
}

TEST(Structs, StructOnScopeOwnsValuesOfDerivedTypes)
{
	TStructOnScope<FTestStack> scope;
	EXPECT_FATAL(scope.CastChecked<FTestStack>(), "Cast of nullptr to TestStack failed");
	scope.InitializeAs<FTestStack>();
	EXPECT_FATAL(scope.CastChecked<FTestTallStack>(), "Cast of TestStack to TestTallStack failed");

	scope.InitializeFromStruct(FTestTallStack::StaticStruct());
	scope->Hidden.Add(4);
	TStructOnScope<FTestStack> copy = scope;
	copy->Hidden.Add(5);
	EXPECT_EQ(scope->Hidden.Num(), 1);
	const TStructOnScope<FTestStack> moved = MoveTemp(copy);
	EXPECT_FALSE(copy.IsValid());
	EXPECT_EQ(moved.CastChecked<FTestTallStack>()->Hidden.Num(), 2);
}

TEST(Enums, KnowNamesValuesAndCount)
{
	const UEnum* const ore = StaticEnum<ETestOre>();
	EXPECT_EQ(ore->GetNameStringByValue(2), TEXT("Iron"));
	EXPECT_EQ(ore->GetNameStringByValue(77), FString());
	EXPECT_EQ(ore->GetValueByNameString(TEXT("coal")), 9);
	EXPECT_EQ(ore->GetValueByNameString(TEXT("ETestOre::Coal")), 9);
	EXPECT_EQ(ore->GetValueByNameString(TEXT("Gold")), INDEX_NONE);
	EXPECT_EQ(ore->GetDisplayNameTextByValue(9).ToString(), TEXT("Black Coal"));

	// The first enum gets a generated entry for its maximum, the second one has its own.
	EXPECT_EQ(ore->GetMaxEnumValue(), 10);
	EXPECT_EQ(ore->NumEnums(), 4);
	EXPECT_EQ(StaticEnum<ETestPurity>()->GetMaxEnumValue(), TP_MAX);
	EXPECT_EQ(StaticEnum<ETestPurity>()->NumEnums(), 3);
	EXPECT_EQ(ore, FindObject<UEnum>(nullptr, TEXT("/Script/ObjectsTests.ETestOre")));
	EXPECT_EQ(ore, FindFirstObject<UEnum>(TEXT("ETestOre")));
}
