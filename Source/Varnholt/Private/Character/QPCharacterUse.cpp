#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliagePickup.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Equipment/QPChainsaw.h"
#include "Equipment/QPEquipment.h"
#include "Framework/CollisionChannels.h"
#include "GameFramework/SpringArmComponent.h"
#include "Holograms/BuildingQueries.h"
#include "InstancedFoliageActor.h"
#include "Interface/QPHUD.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "Resources/QPResourceDeposit.h"

// The client sends only the key press. The server determines itself what the player looks at.

bool AQPCharacterPlayer::CanInteractWithEnvironment() const
{
	const UQPCharacterMovementComponent* const movement = GetQPMovementComponent();
	return !IsHeld() && movement && movement->CustomMovementMode != uint8(ECustomMovementMode::CMM_PipeHyper);
}

bool AQPCharacterPlayer::IsInSelvoMode() const
{
	const AQPPlayerController* const player = GetQPPlayerController();
	const AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
	return hud && hud->GetSelvoMode();
}

bool AQPCharacterPlayer::CanPickBestUsableActor() const
{
	AQPEquipment* const inHands = GetEquipmentInSlot(EEquipmentSlot::ES_ARMS);
	return IsAliveAndWell() && !IsInSelvoMode() && CanInteractWithEnvironment() &&
		   (!IsValid(inHands) || inHands->CanPickBestUsableActor()) &&
		   !mCanPickBestUsableActorDelegate.ContainsByPredicate(
			   [](const TDelegate<bool()>& allows) { return allows.IsBound() && !allows.Execute(); });
}

float AQPCharacterPlayer::GetUseDistance() const
{
	constexpr float TimesWhileFlying = 20.f;
	if (GetCharacterMovement()->IsFlying())
	{
		return mUseDistance * TimesWhileFlying;
	}
	float distance = mUseDistance;
	for (const AQPEquipment* const equipment : mActiveEquipments)
	{
		distance = IsValid(equipment) ? FMath::Max(distance, equipment->GetCharacterUseDistanceOverride()) : distance;
	}
	return distance + mSpringArmComponent->TargetArmLength;
}

void AQPCharacterPlayer::UpdateBestUsableActor()
{
	const AQPPlayerController* const player = GetQPPlayerController();
	if (!IsValid(player))
	{
		return;
	}
	FVector from;
	FRotator rotation;
	player->GetPlayerViewPoint(from, rotation);
	if (IsLocallyControlled())
	{
		UpdateBonk(rotation, from);
	}
	FHitResult hit;
	AActor* const actor = CanPickBestUsableActor() ? FindUsableActor(from, rotation.Vector(), hit) : nullptr;
	if (auto* const plants = Cast<UHierarchicalInstancedStaticMeshComponent>(hit.GetComponent());
		plants && plants->GetOuter()->IsA<AInstancedFoliageActor>())
	{
		mFoliagePickupProxy->SetPickupData(plants, hit.Item, this);
	}

	mPreviousCachedUseState = mCachedUseState;
	mCachedUseState.UseComponent = hit.GetComponent();
	mCachedUseState.UseLocation = hit.ImpactPoint;
	const bool isSame = actor == mBestUsableActor;
	SetBestUsableActor(actor);
	if (!actor)
	{
		if (mHasBestUsableActor)
		{
			TriggerBestUsableActorDelegate();
		}
		return;
	}
	IQPUseableInterface::Execute_UpdateUseState(
		actor, this, mCachedUseState.UseLocation, mCachedUseState.UseComponent, mCachedUseState);
	if (!isSame)
	{
		TriggerBestUsableActorDelegate();
	}
	else if (IsLocallyControlled())
	{
		const FText description = IQPUseableInterface::Execute_GetLookAtDecription(actor, this, mCachedUseState);
		if (!description.EqualTo(mCachedLookAtDescription))
		{
			mCachedLookAtDescription = description;
			TriggerBestUsableActorDelegate();
		}
	}
}

// Plants are not actors. AQPFoliagePickup represents a plant that can be picked up.

template <typename Identifier>
static bool IsPlant(const FHitResult& hit)
{
	const auto* const plants = Cast<UHierarchicalInstancedStaticMeshComponent>(hit.GetComponent());
	return plants && plants->GetOuter()->IsA<AInstancedFoliageActor>() &&
		   AQPFoliageRemovalSubsystem::HasIdentifier(plants, Identifier::StaticClass());
}

static bool CanSaw(const AQPCharacterPlayer& player, const AActor& actor, const FHitResult& hit)
{
	return AQPChainsaw::DoesPlayerHaveChainsawEquipped(&player) &&
		   (AQPChainsaw::IsChainsawable(&actor) ||
			   (player.GetFoliagePickup() && IsPlant<UQPFoliageIdentifier_Chainsawable>(hit)));
}

/** Finds a plant that can be picked up. Also finds plants without collision. */
static AActor* FindPlant(const AQPCharacterPlayer& player, const FVector& from, const FVector& to, FHitResult& out_hit)
{
	const AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(player.GetWorld());
	UHierarchicalInstancedStaticMeshComponent* component = nullptr;
	if (!foliage || !player.GetFoliagePickup() ||
		!foliage->GetLookAtFoliage(
			from, to, UQPFoliageIdentifier_Pickupable::StaticClass(), component, out_hit.Item, out_hit.ImpactPoint))
	{
		return nullptr;
	}
	out_hit.Component = component;
	return player.GetFoliagePickup();
}

AActor* AQPCharacterPlayer::FindUsableActor(const FVector& from, const FVector& direction, FHitResult& out_hit) const
{
	FVector start = from;
	double reach = GetUseDistance();
	if (!IsLocallyControlled())
	{
		// The client has sent `from`. If it is too far from the character's eyes, uses the eyes instead.
		constexpr double MovedOn = 200.;
		const FVector eyes = mSpringArmComponent->GetComponentLocation();
		const bool isOwnCamera = FVector::Dist(from, eyes) <= mCameraDistanceDefault3P + mCameraOffset3P.Size() + MovedOn;
		start = isOwnCamera ? from : eyes;
		reach += FMath::Max((eyes - start) | direction, 0.);
	}
	return FindUsableFrom(start, direction, reach, out_hit);
}

AActor* AQPCharacterPlayer::FindUsableFrom(const FVector& eyes, const FVector& direction, double reach, FHitResult& out_hit) const
{
	FVector end = eyes + direction * reach;
	TArray<FHitResult> hits;
	GetWorld()->LineTraceMultiByChannel(
		hits, eyes, end, InteractChannel, FCollisionQueryParams(TEXT("BestUsableActor"), false, this));
	// Searches for resource nodes last, so that anything on or behind a node has priority over the node.
	for (const bool wantsNodes : {false, true})
	{
		for (const FHitResult& hit : hits)
		{
			AActor* const actor = FindActorOf(hit);
			const bool isNode = actor && actor->IsA<AQPResourceNodeBase>() && !actor->IsA<AQPResourceDeposit>();
			if (isNode != wantsNodes || !IsValid(actor))
			{
				continue;
			}
			if (actor->Implements<UQPUseableInterface>() && IQPUseableInterface::Execute_IsUseable(actor))
			{
				out_hit = hit;
				return actor;
			}
			if (CanSaw(*this, *actor, hit))
			{
				out_hit = hit;
				return nullptr;
			}
			if (mFoliagePickupProxy && IsPlant<UQPFoliageIdentifier_Pickupable>(hit))
			{
				out_hit = hit;
				return mFoliagePickupProxy;
			}
			end = hit.Location;
		}
	}
	return FindPlant(*this, eyes, end, out_hit);
}

void AQPCharacterPlayer::SetBestUsableActor(AActor* actor)
{
	AActor* const previous = mBestUsableActor;
	if (actor == previous)
	{
		return;
	}
	if (IsValid(previous))
	{
		// IsLocallyPossessed is still true if the local player has just stopped controlling the character.
		if (IsLocallyControlled() || IsLocallyPossessed())
		{
			IQPUseableInterface::Execute_StopIsLookedAt(previous, this, mPreviousCachedUseState);
		}
		OnUseStop();
		AQPCharacterPlayer* const revived = HasAuthority() ? Cast<AQPCharacterPlayer>(previous) : nullptr;
		if (revived)
		{
			revived->Client_ReviveEnded();
		}
	}
	mBestUsableActor = actor;
	// Clears the use state, which belonged to the previous actor.
	mCachedUseState.SetUseState(nullptr);
	if (actor && IsLocallyControlled())
	{
		IQPUseableInterface::Execute_StartIsLookedAt(actor, this, mCachedUseState);
	}
}

void AQPCharacterPlayer::OnRep_Controller()
{
	if (!Controller)
	{
		ClearBestUsableActor();
	}
	Super::OnRep_Controller();
}

void AQPCharacterPlayer::ClearBestUsableActor()
{
	SetBestUsableActor(nullptr);
	TriggerBestUsableActorDelegate();
}

void AQPCharacterPlayer::TriggerBestUsableActorDelegate()
{
	mHasBestUsableActor = IsValid(mBestUsableActor);
	mOnBestUseableActorUpdated.Broadcast(mHasBestUsableActor, mBestUsableActor);
	UpdateHUDCrosshair();
}

void AQPCharacterPlayer::OnUse()
{
	const AQPPlayerController* const player = GetQPPlayerController();
	const bool isBuilding = IsValid(mBuildGun) && mBuildGun->IsEquipped();
	if (IsAliveAndWell() && !isBuilding && !(player && player->GetDisabledInputGate().mUse) && IsValid(mBestUsableActor) &&
		UQPUseState::CanUseInState(mCachedUseState.State))
	{
		IQPUseableInterface::Execute_OnUse(mBestUsableActor, this, mCachedUseState);
	}
	else if (HasAuthority())
	{
		// The client may wait for a seat that another player has just taken.
		Client_EnterVehicleRefused();
	}
}

void AQPCharacterPlayer::OnUseStop()
{
	// Unlike OnUse, does not check the player's state: a player who has just died still has to stop using the actor.
	if (IsValid(mBestUsableActor) && UQPUseState::CanUseInState(mCachedUseState.State))
	{
		IQPUseableInterface::Execute_OnUseStop(mBestUsableActor, this, mCachedUseState);
	}
}

bool AQPCharacterPlayer::Server_OnUse_Validate()
{
	return true;
}

void AQPCharacterPlayer::Server_OnUse_Implementation()
{
	OnUse();
}

bool AQPCharacterPlayer::Server_OnUseReleased_Validate()
{
	return true;
}

QP_SERVER_CALL(AQPCharacterPlayer, Server_OnUseReleased).EvenDead();
void AQPCharacterPlayer::Server_OnUseReleased_Implementation()
{
	OnUseStop();
}
