#include "SignificanceSubsystem.h"

#include "Engine/World.h"
#include "SignificanceManager.h"

bool USignificanceManager::bIsAbsent = false;

void USignificanceSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	if (UClass* const type = USignificanceManager::bIsAbsent
								 ? nullptr
								 : GetDefault<USignificanceManager>()->SignificanceManagerClassName.LoadSynchronous())
	{
		Manager = NewObject<USignificanceManager>(GetWorld(), type);
	}
}

USignificanceManager* USignificanceManager::Get(const UWorld* world)
{
	const USignificanceSubsystem* const subsystem = UWorld::GetSubsystem<USignificanceSubsystem>(world);
	return subsystem ? subsystem->Manager.Get() : nullptr;
}
