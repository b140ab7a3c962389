#include "FatalError.h"
#include "ObjectTypes.h"
#include "UObject/Class.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Package.h"

#include <gtest/gtest.h>

namespace
{
	UPackage* MakePackage(const TCHAR* name)
	{
		return CreatePackage(name);
	}
}

TEST(ObjectCreation, GivesObjectsTheirClassNameAndPath)
{
	UPackage* const package = MakePackage(TEXT("/Test/Creation"));
	UTestMachine* const machine = NewObject<UTestMachine>(package, TEXT("Front Machine 01"));
	EXPECT_EQ(machine->ClassInConstructor, UTestMachine::StaticClass());
	EXPECT_EQ(machine->GetName(), TEXT("Front Machine 01"));
	EXPECT_EQ(machine->GetPathName(), TEXT("/Test/Creation.Front Machine 01"));
	EXPECT_EQ(machine->Engine->GetFullName(), TEXT("TestPart /Test/Creation.Front Machine 01:Engine"));
	EXPECT_EQ(machine->Engine->GetPathName(package), TEXT("Front Machine 01:Engine"));
	EXPECT_EQ(machine->Engine->GetPathName(machine->Engine), TEXT("None"));
	EXPECT_EQ(machine->Engine->GetTypedOuter<UTestMachine>(), machine);
	EXPECT_EQ(machine->GetTypedOuter<UTestMachine>(), nullptr);
	EXPECT_EQ(machine->Engine->GetPackage(), package);

	UTestPart* const nested = NewObject<UTestPart>(machine->Engine, TEXT("Bolt"));
	EXPECT_EQ(nested->GetPathName(), TEXT("/Test/Creation.Front Machine 01:Engine.Bolt"));
	EXPECT_EQ(FindObject<UTestPart>(nullptr, TEXT("/test/creation.front machine 01:engine.BOLT")), nested);
	EXPECT_EQ(FindObject<UTestPart>(package, TEXT("Front Machine 01:Engine.Bolt")), nested);
	EXPECT_EQ(FindObject<UTestMachine>(nullptr, *nested->GetPathName()), nullptr);
	EXPECT_EQ(FindObject<UObject>(nullptr, TEXT("")), nullptr);

	const UTestPart* const unnamed = NewObject<UTestPart>(machine);
	EXPECT_TRUE(unnamed->GetName().StartsWith(TEXT("TestPart_")));
}

TEST(ObjectCreation, DerivedClassesCanReplaceInheritedSubobjects)
{
	const UTestLargeMachine* const machine = NewObject<UTestLargeMachine>();
	EXPECT_EQ(machine->Engine->GetClass(), UTestLargePart::StaticClass());
	EXPECT_EQ(machine->Engine->Size, 10);
	EXPECT_EQ(machine->Spare, nullptr);
	EXPECT_EQ(machine->Engine->GetArchetype(), GetDefault<UTestLargeMachine>()->Engine);
	EXPECT_TRUE(GetDefault<UTestLargeMachine>()->Engine->IsTemplate());
	EXPECT_FALSE(machine->Engine->IsTemplate());
}

TEST(ObjectCreation, InitializesSubobjectsOnceInOrderOfCreation)
{
	UTestPart::Log.Reset();
	UTestPart* const outer = NewObject<UTestPart>(GetTransientPackage(), TEXT("Outer"));
	NewObject<UTestMachine>(outer, TEXT("Machine"));
	EXPECT_EQ(FString::Join(UTestPart::Log, TEXT(",")), TEXT("init Outer,init Engine,init Spare"));
}

TEST(ObjectCreation, CopiesSubobjectsAndRedirectsInternalReferences)
{
	UTestMachine* const source = NewObject<UTestMachine>();
	UTestPart* const outside = NewObject<UTestPart>();
	source->Engine->Size = 5;
	source->Spare->Other = outside;
	source->Label = TEXT("changed");
	source->Cached = 3;
	source->Extras.Add(NewObject<UTestPart>(source, TEXT("Extra")));
	source->Extras[0]->Size = 7;
	source->Extras[0]->Other = source->Spare;

	const auto expectOwn = [&](const UTestMachine* copy)
	{
		EXPECT_EQ(copy->Label, TEXT("changed"));
		EXPECT_EQ(copy->Cached, 0) << "transient";
		EXPECT_EQ(copy->Self, copy) << "not reflected";
		EXPECT_EQ(copy->Engine->GetOuter(), copy);
		EXPECT_EQ(copy->Engine->Size, 5);
		EXPECT_EQ(copy->Engine->Other, copy);
		EXPECT_EQ(copy->Spare->Other, outside);
		EXPECT_EQ(copy->Parts[0], copy->Engine);
		EXPECT_EQ(copy->ByName.FindRef(TEXT("Engine")), copy->Engine);
		EXPECT_EQ(copy->WeakEngine.Get(), copy->Engine);
		ASSERT_EQ(copy->Extras.Num(), 1);
		EXPECT_EQ(copy->Extras[0]->GetOuter(), copy);
		EXPECT_EQ(copy->Extras[0]->Size, 7);
		EXPECT_EQ(copy->Extras[0]->Other, copy->Spare);
		copy->OnStarted.Broadcast();
		EXPECT_EQ(copy->NumStarts, 1) << "bound to itself, not to the source";
	};
	expectOwn(NewObject<UTestMachine>(GetTransientPackage(), UTestMachine::StaticClass(), FName(), RF_NoFlags, source));
	NewObject<UTestPart>(source, TEXT("Unreferenced"));
	UTestMachine* const duplicate = DuplicateObject(source, GetTransientPackage());
	expectOwn(duplicate);
	EXPECT_NE(FindObject<UTestPart>(duplicate, TEXT("Unreferenced")), nullptr);
	EXPECT_EQ(source->NumStarts, 0);
}

TEST(ObjectCreation, MakesNamesUniqueWithinTheirOuter)
{
	UPackage* const package = MakePackage(TEXT("/Test/Names"));
	UTestPart* const first = NewObject<UTestPart>(package, TEXT("Widget"));
	UTestPart* const second = NewObject<UTestPart>(package, TEXT("Widget"));
	EXPECT_EQ(first->GetName(), TEXT("Widget"));
	EXPECT_TRUE(second->GetName().StartsWith(TEXT("Widget_")));

	first->MarkAsGarbage();
	EXPECT_EQ(FindObject<UTestPart>(package, TEXT("Widget")), first) << "nobody else has it";
	UTestPart* const third = NewObject<UTestPart>(package, TEXT("Widget"));
	EXPECT_EQ(third->GetName(), TEXT("Widget"));
	EXPECT_EQ(FindObject<UTestPart>(package, TEXT("Widget")), third);

	EXPECT_FALSE(second->Rename(TEXT("Widget")));
	EXPECT_TRUE(third->Rename(nullptr, GetTransientPackage()));
	EXPECT_EQ(third->GetOuter(), GetTransientPackage());
	EXPECT_TRUE(second->Rename(TEXT("Widget")));
	EXPECT_EQ(FindObject<UTestPart>(package, TEXT("Widget")), second);
	EXPECT_EQ(MakeUniqueObjectName(package, UTestPart::StaticClass(), TEXT("Widget")) == FName("Widget"), false);
}

TEST(ObjectCreation, InvalidClassesAndOutersAreFatal)
{
	EXPECT_FATAL(NewObject<UObject>(nullptr, static_cast<const UClass*>(nullptr)), "class");
	EXPECT_FATAL(NewObject<UTestAbstract>(), "TestAbstract");
	EXPECT_FATAL(NewObject<UTestPart>(nullptr, UTestMachine::StaticClass()), "TestMachine is no TestPart");
	EXPECT_FATAL(NewObject<UTestInnerPart>(), "TestMachine");
	EXPECT_NE(NewObject<UTestInnerPart>(NewObject<UTestMachine>()), nullptr);
	EXPECT_FATAL(NewObject<UTestMachine>()->CreateDefaultSubobject<UTestPart>(TEXT("Late")), "constructor");
	{
		const TGuardValue<bool> ready(UTestClumsy::bReady, true);
		EXPECT_FATAL(NewObject<UTestClumsy>(), "CreateDefaultSubobject");
	}
	EXPECT_FATAL(new UTestPart, "NewObject");
	EXPECT_FALSE(IsInObjectConstructor()) << "what failed left no trace";
	CollectGarbage();
}
