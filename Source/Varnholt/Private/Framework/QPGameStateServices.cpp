#include "Framework/QPGameState.h"

#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Cheats/QPTestManager.h"
#include "Conveyors/QPConveyorChainSubsystem.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "Decor/Signs/QPSignSubsystem.h"
#include "Engine/World.h"
#include "Environment/QPEventSubsystem.h"
#include "Environment/QPItemRegrowSubsystem.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Environment/QPScannableSubsystem.h"
#include "Environment/QPWorldEventSubsystem.h"
#include "Environment/QPWorldGridSubsystem.h"
#include "Framework/QPSubsystemClasses.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPMapManager.h"
#include "Net/Replication.h"
#include "Online/QPChatManager.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Power/QPCircuitSubsystem.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPProjectAssembly.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPStorySubsystem.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Recipes/QPRecipeManager.h"
#include "Settings/QPBuildableLightSettings.h"
#include "Settings/QPGameRulesSubsystem.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "TimerManager.h"
#include "UObject/Property.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDroneSubsystem.h"
#include "Vehicles/QPVehicleSubsystem.h"

void AQPGameState::Init()
{
	if (!HasAuthority())
	{
		return;
	}
	FDateTime date = FDateTime::Now();
	if (AQPEventSubsystem::GetOverridenEventDateTime(EEvents::EV_Christmas, date))
	{
		UE_LOG(
			LogSeasonalEvents, Log, TEXT("Server local date time was overridden by command line argument: %s"), *date.ToString());
	}
	mServerLocalDateTimeTicksAtInit = date.GetTicks();
	const UQPSubsystemClasses* const classes = UQPSubsystemClasses::Get();
	SpawnSubsystem(mCircuitSubsystem, classes->mCircuitSubsystemClass, TEXT("CircuitSubsystem"));
	SpawnSubsystem(mRailroadSubsystem, classes->mRailroadSubsystemClass, TEXT("RailroadSubsystem"));
	SpawnSubsystem(mRecipeManager, TSoftClassPtr<AQPRecipeManager>(AQPRecipeManager::StaticClass()), TEXT("RecipeManager"));
	SpawnSubsystem(mEventSubsystem, classes->mEventSubsystemClass, TEXT("EventSubsystem"));
	SpawnSubsystem(mSchematicManager, classes->mSchematicManagerClass, TEXT("SchematicManager"));
	SpawnSubsystem(mGamePhaseManager, classes->mGamePhaseManagerClass, TEXT("GamePhaseManager"));
	SpawnSubsystem(mResearchManager, classes->mResearchManagerClass, TEXT("ResearchManager"));
	SpawnSubsystem(mActorRepresentationManager,
		TSoftClassPtr<AQPActorRepresentationManager>(AQPActorRepresentationManager::StaticClass()),
		TEXT("ActorRepresentationManager"));
	SpawnSubsystem(mStorySubsystem, classes->mStorySubsystemClass, TEXT("StorySubsystem"));
	SpawnSubsystem(mRadioactivitySubsystem, classes->mRadioactivitySubsystemClass, TEXT("RadioactivitySubsystem"));
	SpawnSubsystem(mTutorialIntroManager, classes->mTutorialIntroManagerClass, TEXT("TutorialIntroManager"));
	SpawnSubsystem(mChatManager, classes->mChatManagerClass, TEXT("ChatManager"));
	SpawnSubsystem(mCentralStorageSubsystem, classes->mCentralStorageSubsystemClass, TEXT("CentralStorageSubsystem"));
	SpawnSubsystem(mMapManager, classes->mMapManagerClass, TEXT("MapManager"));
	SpawnSubsystem(mUnlockSubsystem, classes->mUnlockSubsystem, TEXT("UnlockSubsystem"));
	SpawnSubsystem(mPipeSubsystem, TSoftClassPtr<AQPPipeSubsystem>(AQPPipeSubsystem::StaticClass()), TEXT("PipeSubsystem"));
	SpawnSubsystem(mResourceSinkSubsystem, classes->mResourceSinkSubsystemClass, TEXT("ResourceSinkSubsystem"));
	SpawnSubsystem(mItemRegrowSubsystem, classes->mItemRegrowSubsystemClass, TEXT("ItemRegrowSubsystem"));
	SpawnSubsystem(mVehicleSubsystem, classes->mVehicleSubsystemClass, TEXT("VehicleSubsystem"));
	SpawnSubsystem(mWorldGridSubsystem, classes->mWorldGridSubsystemClass, TEXT("WorldGridSubsystem"));
	SpawnSubsystem(mDroneSubsystem, classes->mDroneSubsystemClass, TEXT("DroneSubsystem"));
	SpawnSubsystem(mStatisticsSubsystem, classes->mStatisticsSubsystemClass, TEXT("StatisticsSubsystem"));
	SpawnSubsystem(mSignSubsystem, classes->mSignSubsystemClass, TEXT("SignSubsystem"));
	SpawnSubsystem(mCreatureSubsystem, classes->mCreatureSubsystemClass, TEXT("CreatureSubsystem"));
	SpawnSubsystem(mScannableSubsystem, classes->mScannableSubsystemClass, TEXT("ScannableSubsystem"));
	SpawnSubsystem(mBlueprintSubsystem, classes->mBlueprintSubsystem, TEXT("BlueprintSubsystem"));
	SpawnSubsystem(mGameRulesSubsystem, TSoftClassPtr<AQPGameRulesSubsystem>(AQPGameRulesSubsystem::StaticClass()),
		TEXT("GameRulesSubsystem"));
	SpawnSubsystem(mIconDatabaseSubsystem, classes->mIconDatabaseSubsystem, TEXT("IconDatabaseSubsystem"));
	SpawnSubsystem(mWorldEventSubsystem, classes->mWorldEventSubsystem, TEXT("WorldEventSubsystem"));
	SpawnSubsystem(mConveyorChainSubsystem, TSoftClassPtr<AQPConveyorChainSubsystem>(AQPConveyorChainSubsystem::StaticClass()),
		TEXT("ConveyorChainSubsystem"));
	if (AQPTestManager::ShouldSpawnForWorld(GetWorld()))
	{
		SpawnSubsystem(mTestManager, TSoftClassPtr<AQPTestManager>(AQPTestManager::StaticClass()), TEXT("QPTestManager"));
	}
	if (mUnlockSubsystem)
	{
		mUnlockSubsystem->Init();
	}
	if (mRailroadSubsystem)
	{
		mRailroadSubsystem->Init();
	}
	if (mIconDatabaseSubsystem)
	{
		mIconDatabaseSubsystem->Init();
	}

	mBuildableLightColorSlots = UQPBuildableLightSettings::Get()->mDefaultColorSlots;
	OnRep_BuildableLightColorSlots();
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

/** Returns true if `member` refers to a subsystem that a client needs before its player can start playing. */
static bool IsAwaited(const FObjectProperty& member)
{
	return member.HasAnyPropertyFlags(CPF_Net) && member.PropertyClass->IsChildOf<AQPSubsystem>() &&
		   member.PropertyClass != AQPUnlockSubsystem::StaticClass() &&
		   member.PropertyClass != AQPConveyorChainSubsystem::StaticClass();
}

bool AQPGameState::AreClientSubsystemsValid() const
{
	for (const FObjectProperty* const member : TFieldIterator<FObjectProperty>(StaticClass()))
	{
		if (IsAwaited(*member) && !member->GetObjectPropertyValue_InContainer(this))
		{
			return false;
		}
	}
	return true;
}

void AQPGameState::CheckClientSubsystemsValid()
{
	if (HasAuthority())
	{
		return;
	}
	if (AreClientSubsystemsValid())
	{
		mOnClientSubsystemsValid.Broadcast();
	}
	else if (GetWorld())
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPGameState::CheckClientSubsystemsValid);
	}
}

void AQPGameState::OnRep_RecipeManager()
{
	if (mRecipeManager)
	{
		mRecipeManager->NotifyGameStateReadyOnClient();
	}
}

void AQPGameState::SetProjectAssembly(AQPProjectAssembly* projectAssembly)
{
	if (!HasAuthority())
	{
		return;
	}
	// After a save was loaded, mProjectAssembly may already refer to `projectAssembly`. This is not an error.
	if (IsValid(projectAssembly) && IsValid(mProjectAssembly.Get()) && projectAssembly != mProjectAssembly)
	{
		UE_LOG(LogGame, Error, TEXT("More than 1 Project Assembly actor exists: \"%s\" and \"%s\""), *mProjectAssembly->GetName(),
			*projectAssembly->GetName());
		return;
	}
	mProjectAssembly = projectAssembly;
}

void AQPGameState::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	// Registers all members that are marked Replicated.
	for (const FProperty* const member : TFieldIterator<FProperty>(StaticClass(), EIncludeSuperFlag::ExcludeSuper))
	{
		if (member->HasAnyPropertyFlags(CPF_Net))
		{
			RegisterReplicatedLifetimeProperty(member, OutLifetimeProps, {});
		}
	}
	// Clients receive these two properties only when they join. This replaces their registration in the loop above.
	DOREPLIFETIME_CONDITION(AQPGameState, mServerLocalDateTimeTicksAtInit, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPGameState, mPublicTodoList, COND_InitialOnly);
}
