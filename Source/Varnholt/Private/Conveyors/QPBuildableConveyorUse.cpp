// Looking at items on conveyors and picking them up by hand.

#include "AkGameplayStatics.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/StaticMeshComponent.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorChainActor.h"
#include "Conveyors/QPConveyorRemoteCallObject.h"
#include "Conveyors/QPConveyorUseStates.h"
#include "Engine/World.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"

void AQPBuildableConveyorBase::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent*, FUseState& out_useState)
{
	if (!byCharacter)
	{
		return;
	}
	const int32 index = mIsConveyorLift ? INDEX_NONE : FindItemClosestToLocation(atLocation);
	if (index == INDEX_NONE)
	{
		UQPOutlineComponent::HideOutlineFor(byCharacter, this);
		out_useState.SetUseState(UQPUseState_ConveyorBeltEmpty::StaticClass());
		return;
	}
	const FConveyorBeltItem item = GetItems()[index];
	UQPInventoryComponent* const inventory = byCharacter->GetInventory();
	const bool isValid = byCharacter->IsLocallyControlled() && inventory && inventory->HasEnoughSpaceForItem(item.Item);
	if (byCharacter->IsLocallyControlled())
	{
		OutlineItem(*byCharacter->GetOutline(), item, isValid ? EOutlineColor::OC_USABLE : EOutlineColor::OC_RED);
	}
	if (isValid)
	{
		out_useState.SetUseState(UQPUseState_ConveyorBeltValid::StaticClass());
		CastChecked<UQPUseState_ConveyorBeltValid>(out_useState.AdditionalData)->Item = item;
	}
	else
	{
		out_useState.SetUseState(UQPUseState_ConveyorBeltFullInventory::StaticClass());
		CastChecked<UQPUseState_ConveyorBeltFullInventory>(out_useState.AdditionalData)->Item = item;
	}
}

void AQPBuildableConveyorBase::OutlineItem(UQPOutlineComponent& outline, const FConveyorBeltItem& item, EOutlineColor color)
{
	UStaticMesh* const mesh = UQPItemDescriptor::GetItemMesh(item.Item.GetItemClass());
	if (!mesh)
	{
		outline.HideOutline(this);
		return;
	}
	outline.ShowOutline(this, color, false, true);
	if (UStaticMeshComponent* const proxy = outline.FindOrAddOutlineProxy(this, TEXT("ConveyorItem")))
	{
		FVector location;
		FVector direction;
		GetLocationAndDirectionAtOffset(item.Offset, location, direction);
		proxy->SetStaticMesh(mesh);
		proxy->SetWorldTransform(FTransform(direction.Rotation(), location));
	}
}

void AQPBuildableConveyorBase::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}

FText AQPBuildableConveyorBase::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	if (const auto* const valid = Cast<UQPUseState_ConveyorBeltValid>(state.AdditionalData))
	{
		return FText::Format(
			FText::FromStringTable(TEXT("Buildables_UI"), TEXT("ConveyorBelts/LookAtDescription/PickUp/Pattern")),
			byCharacter->GetUseKeyName(), UQPItemDescriptor::GetItemName(valid->Item.Item.GetItemClass()), mDisplayName);
	}
	if (const auto* const full = Cast<UQPUseState_ConveyorBeltFullInventory>(state.AdditionalData))
	{
		return FText::Format(FText::FromStringTable(TEXT("Buildables_UI"), TEXT("ConveyorBelts/NotEnoughSpace/Pattern")),
			UQPItemDescriptor::GetItemName(full->Item.Item.GetItemClass()), mDisplayName);
	}
	return FText();
}

void AQPBuildableConveyorBase::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	const auto* const valid = Cast<UQPUseState_ConveyorBeltValid>(state.AdditionalData);
	if (!valid || !byCharacter || !byCharacter->IsLocallyControlled())
	{
		return;
	}
	const float offset = valid->Item.Offset;
	const TSubclassOf<UQPItemDescriptor> itemClass = valid->Item.Item.GetItemClass();
	if (HasAuthority())
	{
		OnUseServerRepInput(byCharacter, offset, itemClass);
		return;
	}
	const AQPPlayerController* const controller = byCharacter->GetQPPlayerController();
	if (auto* const calls = controller ? controller->GetRemoteCallObjectOfClass<UQPConveyorRemoteCallObject>() : nullptr)
	{
		calls->Server_OnUse(this, offset, itemClass);
		PlayPickupFX(offset);
		byCharacter->OnPickUpItem();
	}
}

void AQPBuildableConveyorBase::OnUseServerRepInput(
	AQPCharacterPlayer* player, float offset, TSubclassOf<UQPItemDescriptor> itemClass)
{
	UQPInventoryComponent* const inventory = player ? player->GetInventory() : nullptr;
	if (!HasAuthority() || !mConveyorChainActor || !inventory)
	{
		return;
	}
	const float reach = FMath::Max(mSpeed * 0.25f, 300.f);
	const int32 place = mConveyorChainActor->FindItemClosestToOffset(mChainSegmentIndex, offset, reach, itemClass);
	const FInventoryItem item = place == INDEX_NONE ? FInventoryItem() : mConveyorChainActor->GetItem(place);
	if (item.IsValid() && inventory->HasEnoughSpaceForItem(item) && inventory->AddStack(FInventoryStack(item)) == 1)
	{
		mConveyorChainActor->Factory_RemoveItemAt(place);
		if (player->IsLocallyControlled())
		{
			PlayPickupFX(offset);
		}
		player->OnPickUpItem();
	}
}

void AQPBuildableConveyorBase::PlayPickupFX(float offset) const
{
	FVector location;
	FVector direction;
	GetLocationAndDirectionAtOffset(offset, location, direction);
	if (UAkAudioEvent* const sound = AQPItemPickup_Spawnable::GetDefaultPickupSound())
	{
		UAkGameplayStatics::PostEventAtLocation(sound, location, direction.Rotation(), GetWorld());
	}
}

void UQPConveyorRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPConveyorRemoteCallObject, mForceNetField_UQPConveyorRemoteCallObject, COND_InitialOnly);
}

void UQPConveyorRemoteCallObject::Server_OnUse_Implementation(
	AQPBuildableConveyorBase* conveyor, float offset, TSubclassOf<UQPItemDescriptor> itemClass)
{
	AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	if (!IsValid(conveyor) || conveyor->GetIsConveyorLift() || !player || !player->IsAliveAndWell() || !itemClass ||
		!(offset >= 0 && offset <= conveyor->GetLength() + AQPBuildableConveyorBase::ITEM_SPACING))
	{
		return;
	}
	FVector location;
	FVector direction;
	conveyor->GetLocationAndDirectionAtOffset(offset, location, direction);
	if (player->CanReach(location))
	{
		conveyor->OnUseServerRepInput(player, offset, itemClass);
	}
}
