#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPDismantleHelpers.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Interface/QPInteractWidget.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Pipes/QPFluidBox.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitConnectionComponent.h"

bool AQPBuildable::CanDismantle_Implementation() const
{
	const AQPBuildable* const parent = Cast<AQPBuildable>(mParentBuildableActor);
	return !mIsDismantled && (!parent || !IsValid(parent) || parent->mIsDismantled);
}

void AQPBuildable::GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const
{
	if (IsValid(mParentBuildableActor.Get()))
	{
		out_dismantleDependencies.Add(mParentBuildableActor);
	}
}

TArray<AQPBuildableWire*> AQPBuildable::GetWires() const
{
	TArray<AQPBuildableWire*> wires;
	// In a damaged save, a wire may have connections, and may be connected to itself. Its refund would then contain itself.
	if (!IsA<AQPBuildableWire>())
	{
		ForEachComponent<UQPCircuitConnectionComponent>(
			false, [&wires](const UQPCircuitConnectionComponent* connection) { connection->GetWires(wires); });
	}
	return wires;
}

void AQPBuildable::Dismantle_Implementation()
{
	if (Exchange(mIsDismantled, true))
	{
		return;
	}
	// Removes the contents, because they have been refunded already.
	ForEachComponent<UQPInventoryComponent>(false,
		[](UQPInventoryComponent* inventory)
		{
			inventory->SetLocked(true);
			inventory->Empty();
		});
	ForceNetUpdate();
	ForEachComponent<UQPFactoryConnectionComponent>(
		false, [](UQPFactoryConnectionComponent* connection) { connection->ClearConnection(); });
	// Unregisters a pipe immediately, so that its replacement can be connected to the neighbors in the same frame.
	IQPFluidIntegrantInterface* const pipe = Cast<IQPFluidIntegrantInterface>(this);
	if (AQPPipeSubsystem* const pipes = pipe ? AQPPipeSubsystem::Get(GetWorld()) : nullptr)
	{
		pipes->UnregisterFluidIntegrant(pipe);
	}
	ForEachComponent<UQPPipeConnectionComponentBase>(
		false, [](UQPPipeConnectionComponentBase* connection) { connection->ClearConnection(); });
	for (AQPBuildableWire* const wire : GetWires())
	{
		Execute_Dismantle(wire);
	}

	if (mBlueprintDesigner)
	{
		// Tells the designer now, not when the actor is destroyed, because the designer has to count as empty immediately.
		mBlueprintDesigner->OnBuildableDismantledInsideDesigner(this);
	}
	AQPLightweightBuildableSubsystem* const lightweight = AQPLightweightBuildableSubsystem::Get(GetWorld());
	if (mIsLightweightTemporary && !mIsStaleLightweightTemporary && lightweight)
	{
		lightweight->RemoveByBuildable(this);
		mInstanceHandles.Reset();
	}
	AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld());
	if (mRemoveBuildableFromSubsystemOnDismantle && subsystem && !mReplicatedBuiltInsideBlueprintDesigner)
	{
		subsystem->RemoveBuildable(this);
		mHasBeenRemovedFromSubsystem = true;
	}
	// Items that lie on the building fall down. Wires are skipped, because nothing lies on them and their bounds are large.
	if (!mIsLightweightTemporary && !IsA<AQPBuildableWire>())
	{
		AQPItemPickup_Spawnable::LetFall(GetWorld(), mCachedBounds);
	}
	NetMulticast_Dismantle();
}

void AQPBuildable::NetMulticast_Dismantle_Implementation()
{
	if (mInteractWidgetClass)
	{
		CloseAllInteractUIsWithBuildable();
	}
	mIsDismantled = true;
	UnregisterFromBackgroundThread();
	RemoveInstances();
	mInstancesSetUp = false;
	TurnOffAndDestroy();
	PlayDismantleEffects();
}

void AQPBuildable::StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter)
{
	if (!mIsDismantled)
	{
		mIsLookedAtForDismantle = true;
		UQPOutlineComponent::ShowOutlineFor(byCharacter, this, EOutlineColor::OC_DISMANTLE);
		MarkComponentsRenderStateDirty();
	}
}

void AQPBuildable::StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter)
{
	mIsLookedAtForDismantle = false;
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}

void AQPBuildable::TogglePendingDismantleMaterial(bool enabled)
{
	UQPOutlineComponent* const outlines = UQPOutlineComponent::Get(GetWorld());
	if (enabled && outlines && !mIsDismantled && !mIsPlayingBuildEffect)
	{
		outlines->ShowOutline(this, EOutlineColor::OC_DISMANTLE);
	}
}

void AQPBuildable::TurnOffAndDestroy()
{
	if (HasAuthority())
	{
		SetLifeSpan(2.f);
		// An actor that temporarily replaces a lightweight building does not replicate, because each client creates its own.
		SetReplicates(!mIsLightweightTemporary);
	}
}

void AQPBuildable::GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const
{
	GetDismantleInventoryReturns(out_refund);
	if (!noBuildCostEnabled)
	{
		GetDismantleRefundReturns(out_refund);
		GetDismantleBlueprintReturns(out_refund);
		for (const AQPBuildableWire* const wire : GetWires())
		{
			Execute_GetDismantleRefund(wire, out_refund, false);
		}
	}
	UQPInventoryLibrary::ConsolidateInventoryItems(out_refund);
}

void AQPBuildable::GetDismantleRefundReturns(TArray<FInventoryStack>& out_returns) const
{
	FDismantleHelpers::AppendCost(mBuiltWithRecipe, GetDismantleRefundReturnsMultiplier(), out_returns);
}

void AQPBuildable::GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const
{
	FDismantleHelpers::AppendContents(this, out_returns);
}

FVector AQPBuildable::GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const
{
	return FDismantleHelpers::GetRefundSpawnLocationAndArea(this, out_radius);
}

int32 AQPBuildable::GetCostMultiplierForLength(float length, float costInterval)
{
	// Makes server and clients round 2.5 intervals the same way, although their lengths differ slightly.
	constexpr float Hair = 0.001f;
	return costInterval > 0.0001f ? FMath::Max(FMath::RoundToInt(length / costInterval + Hair), 1) : 1;
}

void AQPBuildable::Stat_Cost(TArray<FItemAmount>& out_amounts) const
{
	TArray<FInventoryStack> cost;
	GetDismantleRefundReturns(cost);
	FDismantleHelpers::AppendAmounts(cost, out_amounts);
}

void AQPBuildable::Stat_StockInventory(TArray<FItemAmount>& out_amounts) const
{
	TArray<FInventoryStack> stock;
	GetDismantleInventoryReturns(stock);
	FDismantleHelpers::AppendAmounts(stock, out_amounts);
}
