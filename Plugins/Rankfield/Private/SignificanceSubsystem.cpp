#include "SignificanceSubsystem.h"

#include "Engine/World.h"
#include "SignificanceManager.h"

void USignificanceSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	if (UClass* const type = GetDefault<USignificanceManager>()->SignificanceManagerClassName.LoadSynchronous())
	{
		Manager = NewObject<USignificanceManager>(GetWorld(), type);
	}
}

USignificanceManager* USignificanceManager::Get(const UWorld* world)
{
	const USignificanceSubsystem* const subsystem = UWorld::GetSubsystem<USignificanceSubsystem>(world);
	return subsystem ? subsystem->Manager.Get() : nullptr;
}
