#include "Framework/QPGameState.h"

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Environment/QPEventSubsystem.h"
#include "Environment/QPItemRegrowSubsystem.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Framework/QPSubsystemClasses.h"
#include "Items/QPCentralStorageSubsystem.h"
#include "Items/QPRecipeManager.h"
#include "Map/QPActorRepresentationManager.h"
#include "Net/Replication.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "VarnholtLog.h"

const AQPGameState* AQPGameState::Find(const UObject* worldContext)
{
	return Find(GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull));
}

const AQPGameState* AQPGameState::Find(const UWorld* world)
{
	return world && !world->bIsTearingDown ? world->GetGameState<AQPGameState>() : nullptr;
}

void AQPGameState::Init()
{
	if (!HasAuthority())
	{
		return;
	}
	const UQPSubsystemClasses* const classes = UQPSubsystemClasses::Get();
	SpawnSubsystem(mRecipeManager, TSoftClassPtr<AQPRecipeManager>(AQPRecipeManager::StaticClass()), TEXT("RecipeManager"));
	SpawnSubsystem(mEventSubsystem, classes->mEventSubsystemClass, TEXT("EventSubsystem"));
	SpawnSubsystem(mSchematicManager, classes->mSchematicManagerClass, TEXT("SchematicManager"));
	SpawnSubsystem(mUnlockSubsystem, classes->mUnlockSubsystem, TEXT("UnlockSubsystem"));
	SpawnSubsystem(mCentralStorageSubsystem, classes->mCentralStorageSubsystemClass, TEXT("CentralStorageSubsystem"));
	SpawnSubsystem(mRadioactivitySubsystem, classes->mRadioactivitySubsystemClass, TEXT("RadioactivitySubsystem"));
	SpawnSubsystem(mActorRepresentationManager,
		TSoftClassPtr<AQPActorRepresentationManager>(AQPActorRepresentationManager::StaticClass()),
		TEXT("ActorRepresentationManager"));
	SpawnSubsystem(mItemRegrowSubsystem, classes->mItemRegrowSubsystemClass, TEXT("ItemRegrowSubsystem"));
}

template <typename T>
void AQPGameState::SpawnSubsystem(TObjectPtr<T>& out_subsystem, const TSoftClassPtr<T>& type, FName name)
{
	if (out_subsystem)
	{
		UE_LOG(
			LogGame, Error, TEXT("AQPGameState::SpawnSubsystem failed for '%s', already spawned or loaded."), *name.ToString());
		return;
	}
	if (type.IsNull())
	{
		UE_LOG(LogGame, Error, TEXT("AQPGameState::SpawnSubsystem failed for '%s', no class given."), *name.ToString());
		return;
	}
	FActorSpawnParameters parameters;
	parameters.Name = name;
	parameters.Owner = this;
	AActor* const out_spawnedSubsystem = GetWorld()->SpawnActor(type.LoadSynchronous(), nullptr, nullptr, parameters);
	check(out_spawnedSubsystem);
	out_subsystem = CastChecked<T>(out_spawnedSubsystem);
}

bool AQPGameState::AreClientSubsystemsValid() const
{
	return mRecipeManager && mSchematicManager && mEventSubsystem;
}

void AQPGameState::OnRep_RecipeManager()
{
	if (mRecipeManager)
	{
		mRecipeManager->NotifyGameStateReadyOnClient();
	}
}

void AQPGameState::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPGameState, mRecipeManager);
	DOREPLIFETIME(AQPGameState, mEventSubsystem);
	DOREPLIFETIME(AQPGameState, mSchematicManager);
	DOREPLIFETIME(AQPGameState, mCentralStorageSubsystem);
	DOREPLIFETIME(AQPGameState, mActorRepresentationManager);
	DOREPLIFETIME(AQPGameState, mUnlockSubsystem);
}
