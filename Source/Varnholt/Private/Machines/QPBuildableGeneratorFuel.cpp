#include "Machines/QPBuildableGeneratorFuel.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "VarnholtLog.h"

AQPBuildableGeneratorFuel::AQPBuildableGeneratorFuel(const FObjectInitializer& initializer) : Super(initializer)
{
	mCanChangePotential = true;
	mFuelInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("FuelInventory"));
	mFuelInventory->SetIsReplicatedByDefault(true);
}

void AQPBuildableGeneratorFuel::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableGeneratorFuel, mAvailableFuelClasses, COND_InitialOnly);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableGeneratorFuel, mHasFuelCached, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableGeneratorFuel, mHasSupplementalCached, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableGeneratorFuel, mCurrentFuelClass, pushed);
}

void AQPBuildableGeneratorFuel::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(AQPBuildableGeneratorFuel::StaticClass(), TEXT("mCurrentFuelAmount"));
	out_properties.Emplace(AQPBuildableGeneratorFuel::StaticClass(), TEXT("mCurrentSupplementalAmount"));
}

void AQPBuildableGeneratorFuel::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		bool anySolid = false;
		for (const TSoftClassPtr<UQPItemDescriptor>& fuel : mDefaultFuelClasses)
		{
			UE_CLOG(!fuel.Get(), LogGame, Warning,
				TEXT("Had to synchronous load fuel class [%s] as it wasn't loaded by schematics yet"), *fuel.ToString());
			if (const TSubclassOf<UQPItemDescriptor> loaded = fuel.LoadSynchronous())
			{
				mAvailableFuelClasses.Add(loaded);
				const bool isSolid = UQPItemDescriptor::GetForm(loaded) == EResourceForm::RF_SOLID;
				anySolid |= isSolid;
				mUsesFluids |= !isSolid;
			}
		}
		checkf(anySolid != mUsesFluids,
			TEXT("Generators have one shared fuel invantory and can therefore not run on both solids and fluids."));
		mPowerInfo->SetFullBlast(mIsFullBlast);
	}
	mFuelInventory->mItemFilter.BindUObject(this, &AQPBuildableGeneratorFuel::FilterFuelClasses);
	const int32 numSlots =
		(mRequiresSupplementalResource ? FMath::Max(mFuelInventoryIndex, mSupplementalInventoryIndex) : mFuelInventoryIndex) + 1;
	mFuelInventory->SetDefaultSize(numSlots);
	mFuelInventory->Grow(numSlots); // in case a damaged file has removed slots
	if (HasAuthority())
	{
		if (mUsesFluids)
		{
			mFuelInventory->AddArbitrarySlotSize(mFuelInventoryIndex, GetScaledFluidStackSize());
		}
		if (mRequiresSupplementalResource)
		{
			check(IsFluid(UQPItemDescriptor::GetForm(mSupplementalResourceClass)));
			mFuelInventory->AddArbitrarySlotSize(mSupplementalInventoryIndex, GetScaledFluidStackSize());
			mFuelInventory->SetAllowedItemOnIndex(mSupplementalInventoryIndex, mSupplementalResourceClass);
		}
	}
	mFuelInventory->SetReplicationRelevancyOwner(this);
	mCachedInputConnections = FindBeltInputs();
	ForEachComponent<UQPPipeConnectionComponent>(false,
		[this](UQPPipeConnectionComponent* connection)
		{
			if (connection->GetPipeConnectionType() == EPipeConnectionType::PCT_CONSUMER)
			{
				mCachedPipeInputConnections.Add(connection);
			}
		});
}

bool AQPBuildableGeneratorFuel::IsValidFuel(TSubclassOf<UQPItemDescriptor> resource) const
{
	return resource && UQPItemDescriptor::GetEnergyValue(resource) > 0 &&
		   mAvailableFuelClasses.ContainsByPredicate(
			   [&resource](const TSubclassOf<UQPItemDescriptor>& fuel) { return resource->IsChildOf(fuel); });
}

bool AQPBuildableGeneratorFuel::FilterFuelClasses(TSubclassOf<UObject> object, int32) const
{
	const TSubclassOf<UQPItemDescriptor> item = object.Get();
	return item && (IsValidSupplementalResource(item) || IsValidFuel(item));
}

float AQPBuildableGeneratorFuel::GetFuelAmount() const
{
	const float whole = mCurrentFuelClass ? float(mFuelLoadAmount) * UQPItemDescriptor::GetEnergyValue(mCurrentFuelClass) : 0;
	return whole > 0 ? mCurrentFuelAmount / whole : 0;
}

bool AQPBuildableGeneratorFuel::HasFuel() const
{
	if (HasAuthority())
	{
		const FInventoryStack& stack = mFuelInventory->GetStackFromIndex(mFuelInventoryIndex);
		const bool hasFuel = mCurrentFuelAmount > 0 || (CanLoadFuel() && stack.HasItems() && stack.NumItems >= mFuelLoadAmount);
		if (Exchange(mHasFuelCached, hasFuel) != hasFuel)
		{
			MarkChanged(mHasFuelCached);
		}
	}
	return mHasFuelCached;
}

TArray<TSubclassOf<UQPItemDescriptor>> AQPBuildableGeneratorFuel::GetAvailableFuelClasses(UQPInventoryComponent* inventory)
{
	TArray<TSubclassOf<UQPItemDescriptor>> fuels;
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	for (const TSoftClassPtr<UQPItemDescriptor>& entry : mDefaultFuelClasses)
	{
		const TSubclassOf<UQPItemDescriptor> fuel = entry.Get();
		// Fuels that no recipe makes are raw resources, which everybody can get.
		if (fuel && ((inventory && inventory->GetNumItems(fuel) > 0) ||
						(recipes && (recipes->FindRecipesByProduct(fuel, false, false).IsEmpty() ||
										!recipes->FindRecipesByProduct(fuel, true, false).IsEmpty()))))
		{
			fuels.AddUnique(fuel);
		}
	}
	return fuels;
}

float AQPBuildableGeneratorFuel::GetSupplementalAmount() const
{
	return mRequiresSupplementalResource && mSupplementalLoadAmount > 0
			   ? mCurrentSupplementalAmount / float(mSupplementalLoadAmount)
			   : 0;
}

float AQPBuildableGeneratorFuel::GetSupplementalConsumptionRateCurrent() const
{
	return mPowerInfo->GetRegulatedDynamicProduction() * mSupplementalToPowerRatio * 0.001f;
}

float AQPBuildableGeneratorFuel::GetSupplementalConsumptionRateMaximum() const
{
	return GetPowerProductionCapacity() * mSupplementalToPowerRatio * 0.001f;
}

bool AQPBuildableGeneratorFuel::CanLoadSupplemental() const
{
	const FInventoryStack& stack = mFuelInventory->GetStackFromIndex(mSupplementalInventoryIndex);
	return stack.HasItems() && stack.NumItems >= mSupplementalLoadAmount;
}

bool AQPBuildableGeneratorFuel::HasSupplementalResource() const
{
	if (HasAuthority())
	{
		const bool hasAny = mRequiresSupplementalResource && (mCurrentSupplementalAmount > 0 || CanLoadSupplemental());
		if (Exchange(mHasSupplementalCached, hasAny) != hasAny)
		{
			MarkChanged(mHasSupplementalCached);
		}
	}
	return mHasSupplementalCached;
}

// Collecting fuel and supplemental resources, called on the worker threads of the factory tick

void AQPBuildableGeneratorFuel::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (HasAuthority())
	{
		Collect(dt, mFuelInventoryIndex, [this](TSubclassOf<UQPItemDescriptor> item) { return IsValidFuel(item); });
		if (mRequiresSupplementalResource)
		{
			Collect(dt, mSupplementalInventoryIndex,
				[this](TSubclassOf<UQPItemDescriptor> item) { return IsValidSupplementalResource(item); });
		}
		// Called only to update mHasFuelCached and mHasSupplementalCached for clients.
		HasFuel();
		HasSupplementalResource();
	}
}

void AQPBuildableGeneratorFuel::Collect(float dt, int32 slot, TFunctionRef<bool(TSubclassOf<UQPItemDescriptor>)> isWanted)
{
	const auto getSpace = [this, slot](TSubclassOf<UQPItemDescriptor> item)
	{
		const FInventoryStack& stack = mFuelInventory->GetStackFromIndex(slot);
		return !stack.HasItems()              ? mFuelInventory->GetSlotSize(slot, item)
			   : stack.Item.ItemClass == item ? mFuelInventory->GetSlotSize(slot, item) - stack.NumItems
											  : 0;
	};
	for (UQPFactoryConnectionComponent* const connection : mCachedInputConnections)
	{
		connection->Factory_TakeOffered([&](const FInventoryItem& item)
			{ return isWanted(item.ItemClass) && getSpace(item.ItemClass) > 0; },
			[&](const FInventoryItem& item) { mFuelInventory->AddStackToIndex(slot, FInventoryStack(item)); });
	}
	for (UQPPipeConnectionComponent* const connection : mCachedPipeInputConnections)
	{
		const UQPPipeConnectionComponent* const pipe = connection->GetPipeConnection();
		const TSubclassOf<UQPItemDescriptor> fluid = pipe ? pipe->GetFluidDescriptor() : nullptr;
		const int32 space = fluid && isWanted(fluid) ? getSpace(fluid) : 0;
		FInventoryStack pulled;
		if (space > 0 && connection->Factory_PullPipeInput(dt, pulled, fluid, space))
		{
			mFuelInventory->AddStackToIndex(slot, pulled);
		}
	}
}

// Burning fuel, called on the worker threads of the factory tick

bool AQPBuildableGeneratorFuel::CanStartPowerProduction_Implementation() const
{
	return mPowerInfo && mPowerInfo->IsConnected() && HasFuel() && (!mRequiresSupplementalResource || HasSupplementalResource());
}

void AQPBuildableGeneratorFuel::Factory_StartPowerProduction_Implementation()
{
	mPowerInfo->SetDynamicProductionCapacity(GetPowerProductionCapacity());
}

void AQPBuildableGeneratorFuel::Factory_StopPowerProduction_Implementation()
{
	mPowerInfo->SetDynamicProductionCapacity(0);
}

void AQPBuildableGeneratorFuel::SetPendingPotential(float newPendingPotential)
{
	Super::SetPendingPotential(newPendingPotential);
	SetCurrentPotential(GetPendingPotential());
	if (IsProducing())
	{
		Factory_StartPowerProduction_Implementation();
	}
}

float AQPBuildableGeneratorFuel::Burn(
	float& inout_left, float needed, void (AQPBuildableGeneratorFuel::*load)(), const TCHAR* member)
{
	float burnt = 0;
	while (needed > 0)
	{
		if (inout_left <= 0)
		{
			(this->*load)();
			if (inout_left <= 0)
			{
				break;
			}
		}
		const float part = FMath::Min(inout_left, needed);
		inout_left -= part;
		needed -= part;
		burnt += part;
	}
	if (burnt > 0)
	{
		MarkShownValueDirty(member);
	}
	return burnt;
}

void AQPBuildableGeneratorFuel::Factory_TickPowerProduction_Implementation(float dt)
{
	const float burnt = Burn(mCurrentFuelAmount, mPowerInfo->GetRegulatedDynamicProduction() * dt,
		&AQPBuildableGeneratorFuel::LoadFuel, TEXT("mCurrentFuelAmount"));
	if (mRequiresSupplementalResource)
	{
		Burn(mCurrentSupplementalAmount, burnt * mSupplementalToPowerRatio, &AQPBuildableGeneratorFuel::LoadSupplemental,
			TEXT("mCurrentSupplementalAmount"));
	}
}

void AQPBuildableGeneratorFuel::LoadFuel()
{
	const FInventoryStack stack = mFuelInventory->GetStackFromIndex(mFuelInventoryIndex);
	if (stack.HasItems() && stack.NumItems >= mFuelLoadAmount)
	{
		mFuelInventory->RemoveFromIndex(mFuelInventoryIndex, mFuelLoadAmount);
		mCurrentFuelClass = stack.Item.ItemClass;
		MarkChanged(mCurrentFuelClass);
		mCurrentFuelAmount = float(mFuelLoadAmount) * UQPItemDescriptor::GetEnergyValue(mCurrentFuelClass);
	}
}

void AQPBuildableGeneratorFuel::LoadSupplemental()
{
	if (CanLoadSupplemental())
	{
		mFuelInventory->RemoveFromIndex(mSupplementalInventoryIndex, mSupplementalLoadAmount);
		mCurrentSupplementalAmount = float(mSupplementalLoadAmount);
	}
}
