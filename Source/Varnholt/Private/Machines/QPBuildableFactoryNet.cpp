// Replication, loading and significance of a machine

#include "Buildables/QPSignificantNetworkRCO.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Machines/QPBuildableFactory.h"
#include "Net/Replication.h"
#include "Online/InteractingPlayers.h"
#include "Player/QPPlayerController.h"
#include "UObject/Property.h"

void AQPBuildableFactory::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableFactory, mPropertyReplicator, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableFactory, mIsProducing, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableFactory, mHasPower, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableFactory, mIsProductionPaused, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableFactory, mCurrentPotential, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableFactory, mIsOverclocked, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableFactory, mIsAlienOverclocked, pushed);
}

void AQPBuildableFactory::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	const auto add = [&out_properties](const TCHAR* name, const TCHAR* notify)
	{ out_properties.Emplace(AQPBuildableFactory::StaticClass(), name, notify); };
	add(TEXT("mPendingPotential"), TEXT("OnRep_PendingPotential"));
	add(TEXT("mCurrentProductivity"), TEXT("OnRep_CurrentProductivity"));
	add(TEXT("mCurrentProductionBoost"), TEXT("OnRep_CurrentProductionBoost"));
	add(TEXT("mPendingProductionBoost"), TEXT("OnRep_PendingProductionBoost"));
}

bool AQPBuildableFactory::IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty*) const
{
	return IsPlayerAmong(*connection, GetInteractingPlayers());
}

void AQPBuildableFactory::RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	Super::RegisterInteractingPlayer_Implementation(player);
	mIsShown = !GetInteractingPlayers().IsEmpty();
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
	// Marks all values for replication, because changes are not marked while no player has the window open.
	TArray<FQPCondReplicatedProperty> shown;
	GetConditionalReplicatedProps(shown);
	for (const FQPCondReplicatedProperty& value : shown)
	{
		mPropertyReplicator.MarkPropertyDirty(value.Property->GetFName());
	}
}

void AQPBuildableFactory::UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	Super::UnregisterInteractingPlayer_Implementation(player);
	mIsShown = !GetInteractingPlayers().IsEmpty();
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
}

void AQPBuildableFactory::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	constexpr int32 ProductivityFollowsProduction = 35;
	if (saveVersion < ProductivityFollowsProduction)
	{
		SetProductivityMonitorEnabled(mIsProducing);
	}
}

void AQPBuildableFactory::GainedSignificance_Implementation()
{
	mIsSignificant = true;
	// The effects below start when the build effect ends, because this function is then called again.
	if (IsPlayingBuildEffect())
	{
		return;
	}
	UpdateAlienOverclockingEffects();
	UQPSignificantNetworkRCO::SetDecorationsNear(this, true);
}

void AQPBuildableFactory::LostSignificance_Implementation()
{
	mIsSignificant = false;
	UpdateAlienOverclockingEffects();
	UQPSignificantNetworkRCO::SetDecorationsNear(this, false);
}

void AQPBuildableFactory::UpdateSignificanceTickRate_Implementation(float newTickRate, bool shouldTick)
{
	if (PrimaryActorTick.bCanEverTick)
	{
		SetActorTickEnabled(shouldTick);
	}
	if (mIsTickRateManaged)
	{
		ForEachComponent<USkeletalMeshComponent>(false,
			[=](USkeletalMeshComponent* mesh)
			{
				mesh->SetComponentTickEnabled(shouldTick);
				mesh->SetComponentTickInterval(newTickRate);
			});
	}
}
