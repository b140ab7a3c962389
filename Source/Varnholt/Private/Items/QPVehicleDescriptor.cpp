#include "Items/QPVehicleDescriptor.h"

#include "Common/QPClassDefaults.h"
#include "Holograms/QPHologram.h"
#include "Vehicles/QPVehicle.h"

UQPVehicleDescriptor::UQPVehicleDescriptor()
{
	mUseDisplayNameAndDescription = false;
}

TSubclassOf<AQPVehicle> UQPVehicleDescriptor::GetVehicleClass(TSubclassOf<UQPVehicleDescriptor> inClass)
{
	const UQPVehicleDescriptor* const vehicle = FindClassDefaultsOrWarn(inClass, TEXT("QPVehicleDescriptor::GetVehicleClass"));
	return vehicle ? vehicle->mVehicleClass : nullptr;
}

FText UQPVehicleDescriptor::GetItemNameInternal() const
{
	const AQPVehicle* const vehicle = FindClassDefaultsOrWarn(mVehicleClass, TEXT("QPVehicleDescriptor::GetItemNameInternal"));
	return vehicle ? vehicle->mDisplayName : FText::FromString(TEXT("N/A"));
}

FText UQPVehicleDescriptor::GetItemDescriptionInternal() const
{
	const AQPVehicle* const vehicle = mVehicleClass.GetDefaultObject();
	return vehicle ? vehicle->mDescription : FText();
}

TSubclassOf<AQPHologram> UQPVehicleDescriptor::GetHologramClassInternal() const
{
	const AQPVehicle* const vehicle = mVehicleClass.GetDefaultObject();
	return vehicle ? vehicle->mHologramClass : nullptr;
}

TSubclassOf<AActor> UQPVehicleDescriptor::GetBuildClassInternal() const
{
	return mVehicleClass;
}
