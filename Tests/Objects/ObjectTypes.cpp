#include "ObjectTypes.h"
#include "UObject/Class.h"
#include "UObject/ReferenceCollector.h"

TArray<FString> UTestPart::Log;

UTestMachine::UTestMachine(const FObjectInitializer& initializer) : UObject(initializer)
{
	Engine = CreateDefaultSubobject<UTestPart>(TEXT("Engine"));
	Spare = CreateDefaultSubobject<UTestPart>(TEXT("Spare"));
	Engine->Other = this;
	Parts = {Engine, Spare};
	ByName.Add(TEXT("Engine"), Engine);
	WeakEngine = Engine.Get();
	OnStarted.AddDynamic(this, &UTestMachine::HandleStarted);
	Self = this;
	ClassInConstructor = GetClass();
	const UFunction* const start = FindFunction(TEXT("Start"));
	bStartIsOverridden = start && start->GetOwnerClass() != UTestMachine::StaticClass();
}

UTestLargeMachine::UTestLargeMachine()
	: UTestMachine(FObjectInitializer::Get()
					   .SetDefaultSubobjectClass<UTestLargePart>(TEXT("Engine"))
					   .DoNotCreateDefaultSubobject(TEXT("Spare")))
{
}

void UTestHolder::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	Super::AddReferencedObjects(self, collector);
	collector.AddReferencedObjects(static_cast<UTestHolder*>(self)->Reported);
}

bool UTestClumsy::bReady;

UTestClumsy::UTestClumsy()
{
	CreateDefaultSubobject<UTestPart>(TEXT("Left Behind"));
	if (bReady)
	{
		NewObject<UTestPart>(this);
	}
}
