#include "Items/QPBuildingDescriptor.h"

#include "Common/QPClassDefaults.h"
#include "Decor/QPBuildableLightSource.h"
#include "Holograms/QPHologram.h"
#include "Machines/QPBuildableGenerator.h"
#include "Machines/QPBuildableManufacturerVariablePower.h"

UQPBuildingDescriptor::UQPBuildingDescriptor()
{
	mUseDisplayNameAndDescription = false;
}

TSubclassOf<AQPBuildable> UQPBuildingDescriptor::GetBuildableClass(TSubclassOf<UQPBuildingDescriptor> inClass)
{
	const UQPBuildingDescriptor* const building =
		FindClassDefaultsOrWarn(inClass, TEXT("QPBuildingDescriptor::GetBuildableClass"));
	return building ? building->mBuildableClass : nullptr;
}

const AQPBuildable* UQPBuildingDescriptor::FindBuildable(TSubclassOf<UQPBuildingDescriptor> inClass, const TCHAR* function)
{
	const UQPBuildingDescriptor* const building = FindClassDefaultsOrWarn(inClass, function);
	if (building && !building->mBuildableClass)
	{
		UE_LOG(LogGame, Warning, TEXT("%s: '%s' has no Buildable Class set."), function, *inClass->GetName());
	}
	return building ? building->mBuildableClass.GetDefaultObject() : nullptr;
}

float UQPBuildingDescriptor::GetPowerConsumption(TSubclassOf<UQPBuildingDescriptor> inClass)
{
	const AQPBuildable* const buildable = FindBuildable(inClass, TEXT("QPBuildingDescriptor::GetPowerConsumption"));
	if (const AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(buildable))
	{
		return machine->GetDefaultProducingPowerConsumption();
	}
	const AQPBuildableLightSource* const lamp = Cast<AQPBuildableLightSource>(buildable);
	return lamp ? lamp->GetDefaultPowerConsumption() : 0;
}

float UQPBuildingDescriptor::GetPowerProduction(TSubclassOf<UQPBuildingDescriptor> inClass)
{
	const AQPBuildable* const buildable = FindBuildable(inClass, TEXT("QPBuildingDescriptor::GetPowerProduction"));
	const AQPBuildableGenerator* const generator = Cast<AQPBuildableGenerator>(buildable);
	return generator ? generator->GetDefaultPowerProductionCapacity() : 0;
}

bool UQPBuildingDescriptor::HasVariablePowerConsumption(TSubclassOf<UQPBuildingDescriptor> inClass)
{
	if (!inClass)
	{
		UE_LOG(LogGame, Warning, TEXT("QPBuildingDescriptor::HasVariablePowerConsumption: class was nullptr."));
		return false;
	}
	const AQPBuildable* const buildable = FindBuildable(inClass, TEXT("QPBuildingDescriptor::HasVariablePowerConsumption"));
	return buildable && buildable->IsA<AQPBuildableManufacturerVariablePower>();
}

float UQPBuildingDescriptor::GetMinimumPowerConsumption(TSubclassOf<UQPBuildingDescriptor> inClass)
{
	const UQPBuildingDescriptor* const building = inClass.GetDefaultObject();
	const auto* const machine =
		building ? Cast<AQPBuildableManufacturerVariablePower>(building->mBuildableClass.GetDefaultObject()) : nullptr;
	return machine ? machine->mEstimatedMininumPowerConsumption : GetPowerConsumption(inClass);
}

float UQPBuildingDescriptor::GetMaximumPowerConsumption(TSubclassOf<UQPBuildingDescriptor> inClass)
{
	const UQPBuildingDescriptor* const building = inClass.GetDefaultObject();
	const auto* const machine =
		building ? Cast<AQPBuildableManufacturerVariablePower>(building->mBuildableClass.GetDefaultObject()) : nullptr;
	return machine ? machine->mEstimatedMaximumPowerConsumption : GetPowerConsumption(inClass);
}

FText UQPBuildingDescriptor::GetItemNameInternal() const
{
	const AQPBuildable* const buildable = mBuildableClass.GetDefaultObject();
	return buildable ? buildable->mDisplayName : FText::FromString(TEXT("nullpeter"));
}

FText UQPBuildingDescriptor::GetItemDescriptionInternal() const
{
	const AQPBuildable* const buildable = mBuildableClass.GetDefaultObject();
	return buildable ? buildable->mDescription : FText::FromString(TEXT("nullpeter"));
}

TSubclassOf<AQPHologram> UQPBuildingDescriptor::GetHologramClassInternal() const
{
	const AQPBuildable* const buildable = mBuildableClass.GetDefaultObject();
	return buildable ? buildable->mHologramClass : nullptr;
}

TSubclassOf<AActor> UQPBuildingDescriptor::GetBuildClassInternal() const
{
	return mBuildableClass;
}
