#include "Pipes/Tubes/QPBuildablePipeHyperBooster.h"

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SplineComponent.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "Pipes/Tubes/QPPlayerPipeHyperData.h"
#include "Power/QPPowerInfoComponent.h"

AQPBuildablePipeHyperBooster::AQPBuildablePipeHyperBooster(const FObjectInitializer& initializer) : Super(initializer)
{
	mSplineComponent = CreateDefaultSubobject<USplineComponent>(TEXT("SplineComponent"));
	mSplineComponent->SetupAttachment(RootComponent);
}

FQPTubeWay AQPBuildablePipeHyperBooster::GetWay() const
{
	return {mConnection0, mConnection1, mSplineComponent};
}

// Power consumption

bool AQPBuildablePipeHyperBooster::CanProduce_Implementation() const
{
	return Super::CanProduce_Implementation() && IsConfigured() && HasPower() &&
		   (mConnection0->IsConnected() || mConnection1->IsConnected());
}

float AQPBuildablePipeHyperBooster::GetProducingPowerConsumptionBase() const
{
	return mTravelingPlayers.IsEmpty() ? mPowerConsumption : ActivePowerConsumption;
}

void AQPBuildablePipeHyperBooster::UpdateTargetConsumption()
{
	if (HasAuthority())
	{
		RecalculateProducingPowerConsumption();
	}
}

void AQPBuildablePipeHyperBooster::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	if (mTravelingPlayers.IsEmpty())
	{
		return;
	}
	// Players who die or lose the connection leave without a call of OnPipeExitReal.
	const int32 numGone = mTravelingPlayers.RemoveAllSwap(
		[this](const TWeakObjectPtr<AQPCharacterPlayer>& player)
		{
			const UQPCharacterMovementComponent* const movement = player.IsValid() ? player->GetQPMovementComponent() : nullptr;
			return !movement || !movement->IsInHyperPipe() || movement->GetTravelingPipeHyperActorReal() != this;
		});
	if (numGone > 0)
	{
		UpdateTargetConsumption();
	}
}

// Trips of players through the booster

/** Returns true if another tube piece has turned the player back. This booster must not do so, because the player would be trapped. */
bool AQPBuildablePipeHyperBooster::IsCaught(const AQPCharacterPlayer& player) const
{
	const AActor* const other = player.GetQPMovementComponent()->GetPipeHyperDataRef().mTurnedBackBy.Get();
	return other && other != this;
}

EPipeHyperEnterResult AQPBuildablePipeHyperBooster::OnPipeEnterReal(
	AQPCharacterPlayer* player, UQPPipeConnectionComponentBase*, FPipeHyperTravelData&, const FPipeHyperTravelData&)
{
	// Simulated proxies follow the server, so they are never turned back here.
	if (!IsProducing() && player && player->GetLocalRole() != ROLE_SimulatedProxy && !IsCaught(*player))
	{
		return EPipeHyperEnterResult::PHER_Bounce;
	}
	mTravelingPlayers.Add(player);
	UpdateTargetConsumption();
	return EPipeHyperEnterResult::PHER_Enter;
}

void AQPBuildablePipeHyperBooster::OnPipeExitReal(AQPCharacterPlayer* player, const FPipeHyperTravelData&)
{
	mTravelingPlayers.RemoveAll([player](const TWeakObjectPtr<AQPCharacterPlayer>& other) { return other == player; });
	UpdateTargetConsumption();
}

void AQPBuildablePipeHyperBooster::OnPipeMoveStep(AQPCharacterPlayer* player, const FPipeHyperTravelData&, float,
	const FPlayerPipeHyperData& travel, float& inout_velocity, float&)
{
	const float middle = travel.mPipeLengthReal / 2;
	const bool wasBefore = travel.mPipeProgressLast < middle;
	const bool isBefore = travel.mPipeProgressReal < middle;
	if (wasBefore != isBefore && IsProducing())
	{
		inout_velocity += FMath::Sign(inout_velocity) * PipeVelocityBoostImpulse;
		OnPlayerBoosted_Cosmetic(player);
	}
}

TArray<TPair<UQPPipeConnectionComponentBase*, float>> AQPBuildablePipeHyperBooster::GetPossibleConnectionsToTransitionThrough(
	AQPCharacterPlayer*, UQPPipeConnectionComponentBase* enteredThrough)
{
	TArray<TPair<UQPPipeConnectionComponentBase*, float>> exits;
	if (UQPPipeConnectionComponentBase* const other = GetWay().GetOtherEnd(enteredThrough))
	{
		exits.Emplace(other, GetWay().GetLength());
	}
	return exits;
}

float AQPBuildablePipeHyperBooster::GetLengthAlongPipe(AQPCharacterPlayer*, const FPipeHyperTravelData&)
{
	return GetWay().GetLength();
}

void AQPBuildablePipeHyperBooster::GetLocationAndRotationAlongPipe(
	AQPCharacterPlayer*, const FPipeHyperTravelData&, float distance, FVector& out_location, FVector& out_direction)
{
	GetWay().GetPlace(distance, out_location, out_direction);
}

bool AQPBuildablePipeHyperBooster::FindDistanceClosestToWorldLocation(
	AQPCharacterPlayer*, const FVector& location, const FVector&, FPipeHyperTravelData&, float& out_distance)
{
	out_distance = mSplineComponent->FindDistanceClosestToWorldLocation(location);
	return true;
}

UQPPipeConnectionComponentBase* AQPBuildablePipeHyperBooster::GetConnectionToTransitThrough(
	AQPCharacterPlayer*, const FPipeHyperTravelData&, float distance, float&)
{
	return GetWay().GetEndAt(distance);
}
