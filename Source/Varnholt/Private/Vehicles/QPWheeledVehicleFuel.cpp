#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"
#include "Vehicles/QPWheeledVehicleMovementComponent.h"

// Fuel. The current fuel item has already been removed from the tank. Only the server consumes fuel: by the throttle, or by the time on the
// route while the vehicle drives itself.

bool AQPWheeledVehicle::HasFuel() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	return !mNeedsFuelToDrive || (gameState && gameState->GetCheatNoFuel()) || mCurrentFuelAmount > 0.f ||
		   !mFuelInventory->IsEmpty();
}

bool AQPWheeledVehicle::ShouldConsumeFuel() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (!HasAuthority() || (gameState && gameState->GetCheatNoFuel()))
	{
		return false;
	}
	return IsFollowingPath() ? mInfo->GetSimulationMovement()->IsMoving() : GetFuelBurnRatio() > 0.f;
}

float AQPWheeledVehicle::GetFuelBurnRatio() const
{
	return IsSimulated() ? 1.f : mVehicleMovement->GetModifiedThrottleInput();
}

bool AQPWheeledVehicle::TakeNextFuelItem()
{
	for (int32 slot = 0; slot < mFuelInventory->GetSizeLinear(); ++slot)
	{
		FInventoryStack stack;
		if (mFuelInventory->GetStackFromIndex(slot, stack) && stack.HasItems())
		{
			const TSubclassOf<UQPItemDescriptor> fuel = stack.Item.GetItemClass();
			mInfo->SetCurrentFuelClass(fuel);
			mCurrentFuelAmount = UQPItemDescriptor::GetEnergyValue(fuel);
			mFuelInventory->RemoveFromIndex(slot, 1);
			return mCurrentFuelAmount > 0.f;
		}
	}
	return false;
}

void AQPWheeledVehicle::BurnFuel(float deltaSeconds)
{
	float wanted = mHasAutomatedFuelConsumption ? CalculateAutomatedFuelToConsume(deltaSeconds)
												: FMath::Abs(GetFuelBurnRatio() * mFuelConsumption * deltaSeconds);
	while (wanted > 0.f && (mCurrentFuelAmount > 0.f || TakeNextFuelItem()))
	{
		const float burnt = FMath::Min(wanted, mCurrentFuelAmount);
		mCurrentFuelAmount -= burnt;
		wanted -= burnt;
		mFuelConsumedWhileRecording += burnt;
	}
}

void AQPWheeledVehicle::StartAutomatedFuelConsumption(float timeOnPath)
{
	mHasAutomatedFuelConsumption = true;
	mAutomatedFuelConsumptionStart = timeOnPath;
	mActualAutomatedFuelConsumptionSinceStart = 0.f;
}

void AQPWheeledVehicle::RestartFuelCounter()
{
	if (mWasFuelAdded && mHasAutomatedFuelConsumption)
	{
		StartAutomatedFuelConsumption(float(mInfo->GetSimulationMovement()->GetTimeSpentOnPath()));
		mWasFuelAdded = false;
	}
}

float AQPWheeledVehicle::CalculateAutomatedFuelToConsume(float deltaSeconds)
{
	const float time = float(mInfo->GetSimulationMovement()->GetTimeSpentOnPath()) - mAutomatedFuelConsumptionStart;
	const float missing =
		(mTargetList ? time * mTargetList->GetFuelConsumptionRate() : 0.f) - mActualAutomatedFuelConsumptionSinceStart;
	// Burns at most twice as much as at full throttle, so that a large missing amount is spread over several frames.
	const float burnt = FMath::Clamp(missing, 0.f, 2 * deltaSeconds * mFuelConsumption);
	mActualAutomatedFuelConsumptionSinceStart += burnt;
	return burnt;
}

bool AQPWheeledVehicle::IsValidFuel(TSubclassOf<UQPItemDescriptor> fuel) const
{
	const float energy = UQPItemDescriptor::GetEnergyValue(fuel);
	if (energy <= 0.f)
	{
		UE_LOG(LogFactory, Warning, TEXT("'%s' cannot run on fuel class '%s' as it has an enegry value of %.2f"), *GetName(),
			*GetNameSafe(fuel), energy);
	}
	return energy > 0.f;
}

bool AQPWheeledVehicle::FilterFuelClasses(TSubclassOf<UObject> itemClass, int32) const
{
	// Does not call IsValidFuel, which writes to the log. The user interface calls this function often.
	const TSubclassOf<UQPItemDescriptor> fuel = itemClass.Get();
	return fuel && UQPItemDescriptor::GetEnergyValue(fuel) > 0.f;
}

void AQPWheeledVehicle::OnFuelAdded(TSubclassOf<UQPItemDescriptor> itemClass, int32, UQPInventoryComponent*)
{
	mWasFuelAdded = true;
	if (HasAuthority() && mInfo)
	{
		mInfo->SetCurrentFuelClass(itemClass);
	}
}

// Energy of the fuel in the tank

float AQPWheeledVehicle::GetTotalFuelEnergy() const
{
	TArray<FInventoryStack> stacks;
	mFuelInventory->GetInventoryStacks(stacks);
	float energy = mCurrentFuelAmount;
	for (const FInventoryStack& stack : stacks)
	{
		energy += float(stack.NumItems) * UQPItemDescriptor::GetEnergyValue(stack.Item.GetItemClass());
	}
	return energy;
}

float AQPWheeledVehicle::GetMaxFuelEnergy(TSubclassOf<UQPItemDescriptor> fuel)
{
	return fuel ? float(UQPItemDescriptor::GetStackSize(fuel)) * UQPItemDescriptor::GetEnergyValue(fuel) : 0.f;
}

float AQPWheeledVehicle::GetMaxFuelEnergy() const
{
	return mInfo ? GetMaxFuelEnergy(mInfo->GetCurrentFuelClass()) : 0.f;
}

bool AQPWheeledVehicle::HasFullTank() const
{
	TArray<FInventoryStack> stacks;
	mFuelInventory->GetInventoryStacks(stacks);
	return stacks.ContainsByPredicate([](const FInventoryStack& stack)
		{ return stack.HasItems() && stack.NumItems == UQPItemDescriptor::GetStackSize(stack.Item.GetItemClass()); });
}

float AQPWheeledVehicle::CalculateFuelNeed() const
{
	return mTargetList ? FMath::Max(0.f, mTargetList->GetPathFuelConsumption() - GetTotalFuelEnergy()) : 0.f;
}

bool AQPWheeledVehicle::HasFuelForRoundtrip() const
{
	return CalculateFuelNeed() <= 0.f;
}

bool AQPWheeledVehicle::IsSufficientFuelType(TSubclassOf<UQPItemDescriptor> fuel) const
{
	const bool isKnown = mInfo && mInfo->GetCurrentFuelClass();
	return !isKnown || !mTargetList || GetMaxFuelEnergy(fuel) >= mTargetList->GetPathFuelConsumption();
}
