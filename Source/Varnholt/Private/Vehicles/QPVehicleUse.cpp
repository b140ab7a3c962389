#include "Character/QPCharacterPlayer.h"
#include "Components/PrimitiveComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Interface/QPOutlineColor.h"
#include "Vehicles/QPVehicle.h"

// Looking at a vehicle and entering it

void AQPVehicle::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	byCharacter->mIsCurrentlyTryingToEnterVehicle = byCharacter->IsLocallyControlled();
	if (HasAuthority() && !(CanDriverEnter(byCharacter) && DriverEnter(byCharacter)))
	{
		byCharacter->Client_EnterVehicleRefused();
	}
}

void AQPVehicle::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent* componentHit, FUseState& out_useState)
{
	const bool isWorkBench = IsWorkBench(componentHit);
	out_useState.SetUseState(isWorkBench           ? UQPUseState_WorkBench::StaticClass()
							 : mIsSubmergedInWater ? UQPUseState_VehicleInWater::StaticClass()
							 : HasActiveDriver()   ? UQPUseState_VehicleOccupied::StaticClass()
												   : UQPUseState_Valid::StaticClass());
	if (!byCharacter->IsLocallyControlled())
	{
		return;
	}
	const bool isUsable = UQPUseState::CanUseInState(out_useState.State);
	const bool showsBenchOnly = isWorkBench && mOptionalWorkBenchComponent;
	ToggleEntireVehicleOutline(!showsBenchOnly, isUsable ? EOutlineColor::OC_USABLE : EOutlineColor::OC_RED);
	if (showsBenchOnly)
	{
		UQPBlueprintFunctionLibrary::ShowOutline(mOptionalWorkBenchComponent, EOutlineColor::OC_USABLE);
	}
}

bool AQPVehicle::IsWorkBench(const UPrimitiveComponent* part) const
{
	return part && part == mOptionalWorkBenchBox;
}

void AQPVehicle::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	ToggleEntireVehicleOutline(false, EOutlineColor::OC_NONE);
}

FText AQPVehicle::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	const auto tell = [](const TCHAR* key, auto... arguments)
	{ return FText::Format(FText::FromStringTable(TEXT("Transportation_UI"), key), arguments...); };
	if (state.State == UQPUseState_Valid::StaticClass())
	{
		return tell(TEXT("Vehicles/LookAtDescription/Drive/Pattern"), byCharacter->GetUseKeyName(), mDisplayName);
	}
	if (state.State == UQPUseState_VehicleHasDriver::StaticClass())
	{
		return tell(TEXT("Vehicles/LookAtDescription/Enter/Pattern"), byCharacter->GetUseKeyName(), mDisplayName);
	}
	const bool isInWater = state.State == UQPUseState_VehicleInWater::StaticClass();
	return tell(isInWater ? TEXT("Vehicles/Warnings/Enter/InWater") : TEXT("Vehicles/Warnings/Enter/Full"), mDisplayName);
}

void AQPVehicle::ToggleEntireVehicleOutline(bool show, EOutlineColor color) const
{
	ForEachComponent<UPrimitiveComponent>(false,
		[show, color](UPrimitiveComponent* part)
		{
			if (part->IsRegistered())
			{
				show ? UQPBlueprintFunctionLibrary::ShowOutline(part, color) : UQPBlueprintFunctionLibrary::HideOutline(part);
			}
		});
}

void AQPVehicle::ShowOutline(EOutlineColor color) const
{
	UQPBlueprintFunctionLibrary::ShowOutline(mMesh, color);
}

void AQPVehicle::HideOutline() const
{
	UQPBlueprintFunctionLibrary::HideOutline(mMesh);
}
