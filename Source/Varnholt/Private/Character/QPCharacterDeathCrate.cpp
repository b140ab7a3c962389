#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Equipment/QPEquipment.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Storage/QPCrate.h"
#include "Vehicles/QPDriveablePawn.h"

/** Returns true if the player will respawn wearing a hazmat suit, and with filters for the suit. */
static bool IsProtectedFromRadiation(const FInventoryToRespawnWith& kept, TSubclassOf<UQPEquipmentDescriptor> suitClass)
{
	const auto holds = [](const TArray<FInventoryStack>& stacks, UClass* itemClass)
	{
		return itemClass && stacks.ContainsByPredicate([itemClass](const FInventoryStack& stack)
								{ return stack.HasItems() && stack.Item.GetItemClass()->IsChildOf(itemClass); });
	};
	const FArrayOfInventoryStacksHolder* const worn = kept.mEquipmentPairs.Find(EEquipmentSlot::ES_BODY);
	const AQPEquipment* const suit = UQPEquipmentDescriptor::GetEquipmentClass(suitClass.Get()).GetDefaultObject();
	return worn && holds(worn->mArrayOfInventoryStacks, suitClass) && suit && !suit->mCostToUse.IsEmpty() &&
		   holds(kept.mInventoryStacks, suit->mCostToUse[0].ItemClass);
}

/** Moves radioactive stacks from `stacks` to `dropped`. The remaining stacks keep their slots. */
static void DropRadioactiveStacks(TArray<FInventoryStack>& stacks, TArray<FInventoryStack>& dropped)
{
	for (FInventoryStack& stack : stacks)
	{
		if (stack.HasItems() && UQPItemDescriptor::GetRadioactiveDecay(stack.Item.GetItemClass()) > 0.f)
		{
			dropped.Add(Exchange(stack, FInventoryStack()));
		}
	}
}

FInventoryToRespawnWith AQPCharacterPlayer::SpawnDeathCrate(EPlayerKeepInventoryMode keepMode, UQPInventoryComponent* inventory)
{
	FInventoryToRespawnWith kept;
	if (!HasAuthority())
	{
		return kept;
	}
	TArray<FInventoryStack> dropped;
	ForEachComponent<UQPInventoryComponentEquipment>(false,
		[&](UQPInventoryComponentEquipment* slot)
		{
			if (keepMode == EPlayerKeepInventoryMode::Keep_Equipment || keepMode == EPlayerKeepInventoryMode::Keep_Everything)
			{
				slot->GetInventoryStacks(
					kept.mEquipmentPairs.FindOrAdd(slot->GetEquipmentSlotEnum()).mArrayOfInventoryStacks, true);
			}
			else
			{
				slot->GetInventoryStacks(dropped);
			}
			slot->Empty();
		});
	if (keepMode == EPlayerKeepInventoryMode::Keep_Everything)
	{
		inventory->GetInventoryStacks(kept.mInventoryStacks, true);
		mUploadInventory->GetInventoryStacks(kept.mCentralStoragePendingInventoryStacks, true);
		if (!IsProtectedFromRadiation(kept, mHazmatSuitClass))
		{
			DropRadioactiveStacks(kept.mInventoryStacks, dropped);
			DropRadioactiveStacks(kept.mCentralStoragePendingInventoryStacks, dropped);
		}
	}
	else
	{
		inventory->GetInventoryStacks(dropped);
		mUploadInventory->GetInventoryStacks(dropped);
	}
	inventory->Empty();
	mUploadInventory->Empty();
	mOnDeathCrateSpawned.Broadcast(keepMode, kept, dropped);

	if (!dropped.IsEmpty())
	{
		CheckAndAddPositionToSafeList(GetActorLocation());
		AQPCrate* crate;
		AQPItemPickup_Spawnable::SpawnInventoryCrate(
			GetWorld(), dropped, GetLastSafeGroundPosition(), {this}, crate, EQPCrateType::CT_DeathCrate);
	}
	return kept;
}

void AQPCharacterPlayer::TickSafeGround(float deltaSeconds)
{
	mSafeGroundTimer += deltaSeconds;
	if (mSafeGroundTimer > 1.f)
	{
		mSafeGroundTimer = 0.f;
		if (FVector::DistSquaredXY(GetActorLocation(), GetLastSafeGroundPosition()) > 2000.)
		{
			CheckAndAddPositionToSafeList(GetActorLocation());
		}
	}
}

void AQPCharacterPlayer::CheckAndAddPositionToSafeList(const FVector& location)
{
	FHitResult hit;
	FCollisionQueryParams params(TEXT("SafeGround"), false, this);
	params.AddIgnoredActor(mDrivenVehicle);
	if (GetWorld()->LineTraceSingleByChannel(
			hit, location + FVector(0, 0, 30), location - FVector(0, 0, 5000), ECC_WorldStatic, params) &&
		!Cast<APawn>(hit.GetActor()) && // vehicles and creatures may move away or fall
		!IsPlayerInOrAboveWater(hit.Location) && hit.ImpactNormal.Z > 0.7)
	{
		mLastSafeGroundPositionLoopHead = (mLastSafeGroundPositionLoopHead + 1) % UE_ARRAY_COUNT(mLastSafeGroundPositions);
		mLastSafeGroundPositions[mLastSafeGroundPositionLoopHead] = hit.ImpactPoint + FVector(0, 0, 8);
	}
}
