#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "Subsystems/LocalPlayerSubsystem.h"
#include "Subsystems/SubsystemCollection.h"
#include "Subsystems/WorldSubsystem.h"
#include "UObject/ReferenceCollector.h"

FSubsystemCollectionBase::FSubsystemCollectionBase(UClass* (*baseType)()) : BaseType(baseType) {}

void FSubsystemCollectionBase::Initialize(UObject* outer)
{
	if (Outer)
	{
		return;
	}
	Outer = outer;
	TArray<UClass*> types;
	GetDerivedClasses(BaseType(), types);
	for (UClass* type : types)
	{
		Start(type);
	}
}

USubsystem* FSubsystemCollectionBase::InitializeDependency(TSubclassOf<USubsystem> type)
{
	return type && type->IsChildOf(BaseType()) ? Start(type) : nullptr;
}

USubsystem* FSubsystemCollectionBase::Start(UClass* type)
{
	if (USubsystem** const known = ByClass.Find(type))
	{
		return *known;
	}
	if (type->HasAnyClassFlags(CLASS_Abstract | CLASS_Deprecated) ||
		!type->GetDefaultObject<USubsystem>()->ShouldCreateSubsystem(Outer))
	{
		return nullptr;
	}
	USubsystem* const subsystem = NewObject<USubsystem>(Outer, type);
	// Stored before Initialize is called, because Initialize may start other subsystems that need this one.
	ByClass.Add(type, subsystem);
	subsystem->Initialize(*this);
	Subsystems.Add(subsystem);
	return subsystem;
}

void FSubsystemCollectionBase::Deinitialize()
{
	for (int32 index = Subsystems.Num() - 1; index >= 0; --index)
	{
		Subsystems[index]->Deinitialize();
		Subsystems[index]->MarkAsGarbage();
	}
	Subsystems.Empty();
	ByClass.Empty();
	Outer = nullptr;
}

USubsystem* FSubsystemCollectionBase::FindSubsystem(const UClass* type) const
{
	if (USubsystem* const* const known = ByClass.Find(type))
	{
		return *known;
	}
	USubsystem* const* const derived =
		Subsystems.FindByPredicate([type](const USubsystem* subsystem) { return type && subsystem->IsA(type); });
	return derived ? *derived : nullptr;
}

void FSubsystemCollectionBase::AddReferencedObjects(FReferenceCollector& collector)
{
	collector.AddReferencedObjects(Subsystems);
}

UGameInstance* UGameInstanceSubsystem::GetGameInstance() const
{
	return static_cast<UGameInstance*>(GetOuter());
}

UWorld* UGameInstanceSubsystem::GetWorld() const
{
	return IsTemplate() ? nullptr : GetGameInstance()->GetWorld();
}

ULocalPlayer* ULocalPlayerSubsystem::GetLocalPlayerChecked() const
{
	return static_cast<ULocalPlayer*>(GetOuter());
}

bool UWorldSubsystem::ShouldCreateSubsystem(UObject* outer) const
{
	return Super::ShouldCreateSubsystem(outer) && DoesSupportWorldType(static_cast<UWorld*>(outer)->WorldType);
}

bool UWorldSubsystem::DoesSupportWorldType(const EWorldType::Type worldType) const
{
	return worldType == EWorldType::Game || worldType == EWorldType::PIE || worldType == EWorldType::Editor;
}

UWorld* UWorldSubsystem::GetWorld() const
{
	return Cast<UWorld>(GetOuter());
}

void UTickableWorldSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	bInitialized = true;
}

void UTickableWorldSubsystem::Deinitialize()
{
	Super::Deinitialize();
	bInitialized = false;
}

ETickableTickType UTickableWorldSubsystem::GetTickableTickType() const
{
	return IsTemplate() ? ETickableTickType::Never : ETickableTickType::Conditional;
}
