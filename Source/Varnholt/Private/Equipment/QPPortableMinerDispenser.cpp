#include "Equipment/QPPortableMinerDispenser.h"

#include "Animation/AnimInstance.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameplayEvents.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/PuttingDown.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Resources/QPPortableMiner.h"
#include "Resources/QPResourceNode.h"
#include "SignalrySubsystem.h"
#include "VarnholtLog.h"

AQPPortableMinerDispenser::AQPPortableMinerDispenser()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	mHologramMeshComponent = CreateDefaultSubobject<USkeletalMeshComponent>(TEXT("HologramMesh"));
	mHologramMeshComponent->SetupAttachment(RootComponent);
	mHologramMeshComponent->SetVisibility(false);
	mEquipmentSlot = EEquipmentSlot::ES_ARMS;
	mDefaultEquipmentActions |= EDefaultEquipmentAction::PrimaryFire;
	mArmAnimation = EArmEquipment::AE_PortableMiner;
	PrimaryActorTick.bCanEverTick = true;
}

bool AQPPortableMinerDispenser::IsResourceNodeValid(const AQPResourceNode* resourceNode) const
{
	return IsValid(resourceNode) && resourceNode->CanPlacePortableMiner() &&
		   mAllowedResourceForms.Contains(resourceNode->GetResourceForm());
}

AQPResourceNode* AQPPortableMinerDispenser::GetLookedAtNode() const
{
	const AQPCharacterPlayer* const character = GetPlayerCharacter();
	return Cast<AQPResourceNode>(character ? character->GetBestUsableActor() : nullptr);
}

bool AQPPortableMinerDispenser::TraceForPortableMinerPlacementLocation(FVector& out_location) const
{
	const AQPCharacterPlayer* const character = GetPlayerCharacter();
	const AController* const controller = character ? character->GetController() : nullptr;
	if (!controller)
	{
		return false;
	}
	FVector from;
	FRotator rotation;
	controller->GetPlayerViewPoint(from, rotation);
	FCollisionQueryParams params;
	params.AddIgnoredActor(this);
	FHitResult hit;
	const bool isHit =
		TraceForPutDown(*GetWorld(), hit, from, from + rotation.Vector() * character->GetUseDistance(), ECC_Visibility, params);
	if (isHit)
	{
		out_location = hit.ImpactPoint;
	}
	return isHit;
}

FVector AQPPortableMinerDispenser::GetPlacementLocation() const
{
	FVector location = GetPlayerCharacter()->GetCachedUseState().UseLocation;
	TraceForPortableMinerPlacementLocation(location);
	return location;
}

bool AQPPortableMinerDispenser::IsBeingTakenOut() const
{
	const UAnimMontage* const montage = GetActiveCharacterAnimMontage(GetPlayedEquipMontage());
	const UAnimInstance* const animation = GetPlayerCharacter()->GetMainMesh()->GetAnimInstance();
	return montage && animation && animation->Montage_IsPlaying(montage);
}

void AQPPortableMinerDispenser::Tick(float dt)
{
	Super::Tick(dt);
	if (IsEquipped() && IsLocalInstigator())
	{
		const AQPResourceNode* const node = GetLookedAtNode();
		ShowHologram(node ? GetPlacementLocation() : GetActorLocation(), IsResourceNodeValid(node), node && !IsBeingTakenOut());
	}
}

void AQPPortableMinerDispenser::UnEquip()
{
	if (IsEquipped() && IsLocalInstigator())
	{
		ShowHologram(GetActorLocation(), false, false);
	}
	Super::UnEquip();
}

void AQPPortableMinerDispenser::ShowHologram(const FVector& location, bool valid, bool visible)
{
	Local_UpdateHologramLocation(location, valid, visible);
	Server_UpdateHologramLocation(location, valid, visible);
}

QP_SERVER_CALL(AQPPortableMinerDispenser, Server_UpdateHologramLocation).EvenDead().PerSecond(1000);
void AQPPortableMinerDispenser::Server_UpdateHologramLocation_Implementation(FVector location, bool valid, bool visible)
{
	Multicast_UpdateHologramLocation(location, valid, visible);
}

void AQPPortableMinerDispenser::Multicast_UpdateHologramLocation_Implementation(FVector location, bool valid, bool visible)
{
	if (!IsLocalInstigator())
	{
		Local_UpdateHologramLocation(location, valid, visible);
	}
}

void AQPPortableMinerDispenser::Local_UpdateHologramLocation(const FVector& location, bool valid, bool visible)
{
	if (!IsValid(mHologramMeshComponent.Get()))
	{
		UE_LOG(LogGame, Warning, TEXT("Trying to show the outline for a invalid primitive component"));
		return;
	}
	// The post-processing uses these stencil values to choose the color of the preview.
	constexpr int32 StencilValid = 5;
	constexpr int32 StencilInvalid = 6;
	mHologramMeshComponent->SetVisibility(visible);
	mHologramMeshComponent->SetWorldLocationAndRotation(location, FRotator::ZeroRotator);
	mHologramMeshComponent->SetRenderCustomDepth(true);
	mHologramMeshComponent->SetCustomDepthStencilValue(valid ? StencilValid : StencilInvalid);
}

void AQPPortableMinerDispenser::HandleDefaultEquipmentActionEvent(
	EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	Super::HandleDefaultEquipmentActionEvent(action, actionEvent);
	AQPResourceNode* const node = GetLookedAtNode();
	if (action == EDefaultEquipmentAction::PrimaryFire && actionEvent == EDefaultEquipmentActionEvent::Pressed &&
		IsLocalInstigator() && node)
	{
		Server_SpawnPortableMiner(GetPlacementLocation(), node);
	}
}

void AQPPortableMinerDispenser::Server_SpawnPortableMiner_Implementation(FVector location, AQPResourceNode* resourceNode)
{
	constexpr double Tolerance = 1.5;
	AQPCharacterPlayer* const character = GetPlayerCharacter();
	if (!character || !mPortableMinerClass || !IsResourceNodeValid(resourceNode))
	{
		return;
	}
	const double reach = character->GetUseDistance() * Tolerance;
	const double nodeDistance =
		resourceNode->GetComponentsBoundingBox(true).ComputeSquaredDistanceToPoint(character->GetActorLocation());
	UQPInventoryComponentEquipment* const hands = character->GetEquipmentSlot(mEquipmentSlot);
	if (FVector::Dist(location, character->GetActorLocation()) > reach || nodeDistance > FMath::Square(reach) ||
		hands->FindSlotForSlottedInEquipment(this) != hands->GetActiveIndex())
	{
		return;
	}
	AQPPortableMiner* const miner = GetWorld()->SpawnActorDeferred<AQPPortableMiner>(
		mPortableMinerClass, FTransform(location), nullptr, nullptr, ESpawnActorCollisionHandlingMethod::AlwaysSpawn);
	if (!miner)
	{
		return;
	}
	miner->SetExtractResourceNode(resourceNode);
	miner->FinishSpawning(FTransform(location));
	miner->SetOwningPlayerState(character->GetControllingPlayerState());
	if (APlayerController* const controller = character->GetController<APlayerController>())
	{
		USignalrySubsystem::Tell(GetGameInstance(), QPGameplayEvents::PlacedPortableMiner, {controller});
	}
	// Done last, because this object is destroyed when its last item is removed.
	hands->RemoveFromIndex(hands->GetActiveIndex(), 1);
}
