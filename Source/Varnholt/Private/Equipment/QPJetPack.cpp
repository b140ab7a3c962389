#include "Equipment/QPJetPack.h"

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Creatures/QPNoise.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Recipes/QPRecipeManager.h"
#include "TimerManager.h"

AQPJetPack::AQPJetPack()
{
	mEquipmentSlot = EEquipmentSlot::ES_BACK;
	mBackAnimation = EBackEquipment::BE_Jetpack;
}

void AQPJetPack::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPJetPack, mCurrentFuel);
	DOREPLIFETIME(AQPJetPack, mCurrentFuelType);
	DOREPLIFETIME(AQPJetPack, mSelectedFuelType);
	// The player's computer has already set this value itself.
	DOREPLIFETIME_CONDITION(AQPJetPack, mIsThrusting, COND_SkipOwner);
}

void AQPJetPack::Equip(AQPCharacterPlayer* character)
{
	Super::Equip(character);
	if (UQPInventoryComponent* const inventory = GetWearersInventory(); inventory && (HasAuthority() || IsLocalInstigator()))
	{
		inventory->OnItemAddedDelegate.AddUniqueDynamic(this, &AQPJetPack::OnInventoryChanged);
		inventory->OnItemRemovedDelegate.AddUniqueDynamic(this, &AQPJetPack::OnInventoryChanged);
		UpdateCurrentFuelAmount();
	}
	if (HasAuthority())
	{
		UpdateCurrentFuelType(true);
	}
}

void AQPJetPack::UnEquip()
{
	SetIsThrusting(false);
	if (UQPInventoryComponent* const inventory = GetWearersInventory())
	{
		inventory->OnItemAddedDelegate.RemoveDynamic(this, &AQPJetPack::OnInventoryChanged);
		inventory->OnItemRemovedDelegate.RemoveDynamic(this, &AQPJetPack::OnInventoryChanged);
	}
	Super::UnEquip();
}

void AQPJetPack::Tick(float dt)
{
	Super::Tick(dt);
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (!HasAuthority() || !character)
	{
		return;
	}
	const UQPCharacterMovementComponent* const movement = character->GetQPMovementComponent();
	if (!movement->IsFalling() && !movement->IsFlying() && !movement->IsParachuting())
	{
		RegenerateFuel(dt);
	}
}

void AQPJetPack::CalculateVelocityWhenThrusting(FVector& inout_velocity, float deltaTime) const
{
	const UQPJetPackFuelParameters* const fuel = GetCurrentFuelParameters();
	if (!fuel)
	{
		return;
	}
	const float damper = inout_velocity.Z >= fuel->mVelocityZExtreme    ? -fuel->mVelocityZExtremeDamper
						 : inout_velocity.Z <= -fuel->mVelocityZExtreme ? fuel->mVelocityZExtremeDamper
																		: 0.f;
	inout_velocity.Z += (1.f + damper) * fuel->mThrustPower * deltaTime;
}

float AQPJetPack::BoostAirControl(float deltaTime, float tickAirControl, const FVector& fallAcceleration) const
{
	const UQPJetPackFuelParameters* const fuel = GetCurrentFuelParameters();
	return fuel ? FMath::Max(fuel->mThrustAirControl, tickAirControl) : tickAirControl;
}

void AQPJetPack::SetIsThrusting(bool isThrusting)
{
	if (Exchange(mIsThrusting, isThrusting) == isThrusting)
	{
		return;
	}
	OnRep_IsThrusting();
	if (HasAuthority())
	{
		isThrusting ? MakeThrustingNoise() : FlushItemState();
	}
}

void AQPJetPack::MakeThrustingNoise()
{
	if (mIsThrusting && IsEquipped() && mActiveNoise)
	{
		UQPNoise::MakeNoiseOfType(mActiveNoise, this, GetActorLocation());
		GetWorldTimerManager().SetTimer(mActiveNoiseTimer, this, &AQPJetPack::MakeThrustingNoise, mActiveNoiseFrequency, false);
	}
}

void AQPJetPack::SetCurrentFuel(float fuel)
{
	constexpr float SmallestChange = 0.0001f;
	/** Minimum change of the fuel before it is stored in the inventory, because that replicates the whole slot. */
	constexpr float RememberedChange = 0.05f;
	fuel = FMath::Clamp(fuel, 0.f, 1.f);
	const float before = Exchange(mCurrentFuel, fuel);
	if (FMath::Abs(fuel - before) >= SmallestChange)
	{
		mOnBurnPercentChanged.Broadcast(mCurrentFuel);
		if (FMath::Abs(mCurrentFuel - mRememberedFuel) >= RememberedChange)
		{
			FlushItemState();
		}
	}
}

void AQPJetPack::RegenerateFuel(float dt)
{
	const UQPJetPackFuelParameters* const fuel = GetCurrentFuelParameters();
	if (!fuel || mCurrentFuel >= fuel->mFuelWorth)
	{
		return;
	}
	if (mPendingRefuel <= 0.f)
	{
		if (!mCostToUse.IsEmpty() && CanAffordUse())
		{
			ChargeForUse();
			mPendingRefuel = fuel->mFuelWorth;
			FlushItemState();
		}
		return;
	}
	const float step = FMath::Min(fuel->mMaxFuel * fuel->mFuelRegenRate * dt, mPendingRefuel);
	mPendingRefuel -= step;
	SetCurrentFuel(mCurrentFuel + step);
	if (mPendingRefuel <= 0.f)
	{
		constexpr float Tolerance = 0.01f;
		SetCurrentFuel(fuel->mFuelWorth - mCurrentFuel < Tolerance ? fuel->mFuelWorth : mCurrentFuel);
		FlushItemState();
	}
}

const UQPJetPackFuelParameters* AQPJetPack::GetFuelParameters(int32 fuelType) const
{
	return mAllowedFuelTypes.IsValidIndex(fuelType) ? mAllowedFuelTypes[fuelType].Get() : nullptr;
}

UQPInventoryComponent* AQPJetPack::GetWearersInventory() const
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	return character ? character->GetInventory() : nullptr;
}

int32 AQPJetPack::FindPreferredFuelTypeFromInventory() const
{
	const UQPInventoryComponent* const inventory = GetWearersInventory();
	const auto isThere = [&](int32 index)
	{
		const UQPJetPackFuelParameters* const fuel = GetFuelParameters(index);
		return fuel && inventory && !mCostToUse.IsEmpty() && inventory->HasItems(fuel->mFuelTypeDesc, mCostToUse[0].Amount);
	};
	if (isThere(mSelectedFuelType))
	{
		return mSelectedFuelType;
	}
	for (int32 index = 0; index < mAllowedFuelTypes.Num(); ++index)
	{
		if (isThere(index))
		{
			return index;
		}
	}
	return mCurrentFuelType;
}

void AQPJetPack::UpdateCurrentFuelType(bool force)
{
	const int32 preferred = FindPreferredFuelTypeFromInventory();
	if (GetFuelParameters(preferred) && (force || preferred != mCurrentFuelType))
	{
		mCurrentFuelType = preferred;
		OnRep_CurrentFuelType();
		FlushItemState();
	}
}

void AQPJetPack::OnRep_CurrentFuelType()
{
	if (const UQPJetPackFuelParameters* const fuel = GetCurrentFuelParameters(); fuel && !mCostToUse.IsEmpty())
	{
		mCostToUse[0].ItemClass = fuel->mFuelTypeDesc;
	}
	mOnFuelTypeChanged.Broadcast(mCurrentFuelType);
	UpdateCurrentFuelAmount();
}

void AQPJetPack::UpdateCurrentFuelAmount()
{
	const UQPInventoryComponent* const inventory = GetWearersInventory();
	const UQPJetPackFuelParameters* const fuel = GetCurrentFuelParameters();
	const int32 count = inventory && fuel ? inventory->GetNumItems(fuel->mFuelTypeDesc) : 0;
	if (Exchange(mCachedFuelItemCount, count) != count)
	{
		mOnFuelAmountChanged.Broadcast(count);
	}
}

void AQPJetPack::OnInventoryChanged(TSubclassOf<UQPItemDescriptor> itemClass, int32, UQPInventoryComponent*)
{
	const bool isFuel = mAllowedFuelTypes.ContainsByPredicate(
		[&](const UQPJetPackFuelParameters* fuel) { return fuel && fuel->mFuelTypeDesc == itemClass; });
	if (isFuel)
	{
		if (HasAuthority())
		{
			UpdateCurrentFuelType(false);
		}
		UpdateCurrentFuelAmount();
	}
}

void AQPJetPack::GetSupportedConsumableTypes(TArray<TSubclassOf<UQPItemDescriptor>>& out_itemDescriptors) const
{
	const UQPInventoryComponent* const inventory = GetWearersInventory();
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	for (const UQPJetPackFuelParameters* const fuel : mAllowedFuelTypes)
	{
		const bool isKnown = fuel && ((recipes && !recipes->FindRecipesByProduct(fuel->mFuelTypeDesc, true, true).IsEmpty()) ||
										 (inventory && inventory->HasItems(fuel->mFuelTypeDesc, 1)));
		if (isKnown)
		{
			out_itemDescriptors.AddUnique(fuel->mFuelTypeDesc);
		}
	}
}

TSubclassOf<UQPItemDescriptor> AQPJetPack::GetSelectedConsumableType() const
{
	const UQPJetPackFuelParameters* const fuel = GetFuelParameters(mSelectedFuelType);
	return fuel ? fuel->mFuelTypeDesc : nullptr;
}

void AQPJetPack::SetSelectedConsumableType(TSubclassOf<UQPItemDescriptor> selectedConsumableType)
{
	SetSelectedFuelType(mAllowedFuelTypes.IndexOfByPredicate(
		[&](const UQPJetPackFuelParameters* fuel) { return fuel && fuel->mFuelTypeDesc == selectedConsumableType; }));
}

void AQPJetPack::SetSelectedFuelType(int32 fuelType)
{
	if (!GetFuelParameters(fuelType) || fuelType == mSelectedFuelType)
	{
		return;
	}
	mSelectedFuelType = fuelType;
	if (HasAuthority())
	{
		UpdateCurrentFuelType(false);
		FlushItemState();
	}
	else
	{
		Server_SetSelectedFuelType(fuelType);
	}
}

void AQPJetPack::Server_SetSelectedFuelType_Implementation(int32 fuelType)
{
	SetSelectedFuelType(fuelType);
}

FQPDynamicStruct AQPJetPack::SaveToItemState_Implementation() const
{
	mRememberedFuel = mCurrentFuel;
	if (mCurrentFuel <= 0.f && mPendingRefuel <= 0.f && mSelectedFuelType == 0)
	{
		return FQPDynamicStruct();
	}
	return UQPBlueprintFunctionLibrary::MakeDynamicStruct(
		FQPJetPackItemState{mCurrentFuel, mPendingRefuel, mCurrentFuelType, mSelectedFuelType});
}

void AQPJetPack::LoadFromItemState_Implementation(const FQPDynamicStruct& itemState)
{
	FQPJetPackItemState state;
	if (!UQPBlueprintFunctionLibrary::BreakDynamicStruct(itemState, state))
	{
		return;
	}
	const auto toIndex = [this](int32 stored) { return FMath::Clamp(stored, 0, FMath::Max(mAllowedFuelTypes.Num() - 1, 0)); };
	mCurrentFuel = FMath::Clamp(state.CurrentFuel, 0.f, 1.f);
	mPendingRefuel = FMath::Clamp(state.PendingRefuel, 0.f, 1.f);
	mCurrentFuelType = toIndex(state.CurrentFuelType);
	mSelectedFuelType = toIndex(state.SelectedFuelType);
	mOnBurnPercentChanged.Broadcast(mCurrentFuel);
	OnRep_CurrentFuelType();
}
