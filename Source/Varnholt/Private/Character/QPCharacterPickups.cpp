#include "Character/QPCharacterPlayer.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Engine/GameInstance.h"
#include "Engine/HitResult.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Equipment/QPEquipmentBoomBox.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPItemPickup.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Settings/QPFactorySettings.h"
#include "SignalrySubsystem.h"

namespace
{
	/** Distance that the player or the item may have moved since the client sent its request, in cm. */
	constexpr double ReachTolerance = 200.;
}

bool AQPCharacterPlayer::CanReach(const AActor* actor) const
{
	if (!IsValid(actor))
	{
		return false;
	}
	// Measured to the nearest side, because the actor may be large.
	const FBox box = actor->GetComponentsBoundingBox();
	const FVector nearest = box.IsValid ? box.GetClosestPointTo(GetActorLocation()) : actor->GetActorLocation();
	return CanReach(nearest);
}

bool AQPCharacterPlayer::CanReach(const FVector& location) const
{
	return FVector::Dist(location, GetActorLocation()) <= GetUseDistance() + ReachTolerance;
}

void AQPCharacterPlayer::PickUpItem(AQPItemPickup* itemPickup)
{
	if (!itemPickup)
	{
		return;
	}
	if (!HasAuthority())
	{
		Server_PickUpItem(itemPickup);
	}
	if (IsLocallyControlled())
	{
		USignalrySubsystem::Tell(GetGameInstance(), itemPickup->GetPickupItemTag(), {GetController<APlayerController>()},
			FVariant(itemPickup->GetNumItems()));
	}
	const int32 numBefore = itemPickup->GetNumItems();
	itemPickup->PickUpByCharacter(this);
	if (HasAuthority() && itemPickup->GetNumItems() == numBefore)
	{
		// There was no room for the items, so nothing was picked up.
		SetPickupToCollect(nullptr);
		return;
	}
	OnPickUpItem();
}

bool AQPCharacterPlayer::CanBePickedUp(const FHitResult& hitResult) const
{
	const UInstancedStaticMeshComponent* const plants = Cast<UInstancedStaticMeshComponent>(hitResult.GetComponent());
	const UStaticMesh* const mesh =
		IsValid(hitResult.GetActor()) && plants && hitResult.Item != INDEX_NONE ? plants->GetStaticMesh() : nullptr;
	return mesh && mesh->GetAssetUserDataOfClass(UQPFoliageResourceUserData::StaticClass());
}

bool AQPCharacterPlayer::Server_PickUpItem_Validate(AQPItemPickup*)
{
	return true;
}

void AQPCharacterPlayer::Server_PickUpItem_Implementation(AQPItemPickup* itemPickup)
{
	// The server also handles the use key, and may have picked up the item before this call arrives.
	if (IsAliveAndWell() && CanReach(itemPickup) && !itemPickup->IsPickedUp())
	{
		PickUpItem(itemPickup);
	}
}

void AQPCharacterPlayer::OnPickUpItem()
{
	if (HasAuthority())
	{
		++mPickupCounter;
	}
	PlayPickupEffects();
	SetPickupToCollect(nullptr);
}

void AQPCharacterPlayer::OnRep_PickupCounter()
{
	if (!IsLocallyControlled())
	{
		PlayPickupEffects();
	}
}

void AQPCharacterPlayer::SetPickupToCollect(AQPItemPickup* itemPickup)
{
	mPickupToCollect = itemPickup;
	mOnPickupToCollectStateUpdated.Broadcast(IsValid(itemPickup));
}

void AQPCharacterPlayer::PickUpBoomBox(AQPBoomBoxPlayer* boomBox)
{
	if (!IsValid(boomBox) || boomBox->GetMode() != EBoomBoxMode::Static)
	{
		// Another player has taken the boom box first.
		return;
	}
	if (!HasAuthority())
	{
		Server_PickUpBoomBoxPlayer(boomBox);
		return;
	}
	// Items that lie on the boom box fall to the ground.
	AQPItemPickup_Spawnable::LetFall(GetWorld(), boomBox->GetComponentsBoundingBox());
	FInventoryStack stack(1, UQPFactorySettings::Get()->mBoomBoxEquipmentDesc);
	stack.Item.SetItemState(boomBox->SaveToItemState());
	int32 slot = 0;
	while (mArmsEquipmentSlot->IsValidIndex(slot) && !mArmsEquipmentSlot->IsIndexEmpty(slot))
	{
		++slot;
	}
	if (mArmsEquipmentSlot->IsValidIndex(slot) && mArmsEquipmentSlot->AddStackToIndex(slot, stack, false) > 0)
	{
		// The new equipment takes over the boom box that already exists in the world.
		CastChecked<AQPEquipmentBoomBox>(mArmsEquipmentSlot->GetStackEquipmentActorAtIdx(slot))->SetBoomBoxPlayer(boomBox);
		mArmsEquipmentSlot->SetActiveIndex(slot);
		OnPickUpItem();
	}
	else if (mInventory->HasEnoughSpaceForStack(stack))
	{
		mInventory->AddStack(stack);
		boomBox->Destroy();
		OnPickUpItem();
	}
}

void AQPCharacterPlayer::Server_PickUpBoomBoxPlayer_Implementation(AQPBoomBoxPlayer* boomBox)
{
	PickUpBoomBox(boomBox);
}

float AQPCharacterPlayer::GetPickupProgress() const
{
	return IsValid(mPickupToCollect) ? mPickupToCollect->GetNormalizedCollectionProgress() : 0.f;
}
