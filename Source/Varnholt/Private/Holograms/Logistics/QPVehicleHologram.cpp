#include "Holograms/Logistics/QPVehicleHologram.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicle.h"

void AQPVehicleHologram::BeginPlay()
{
	check(mBuildClass);
	Super::BeginPlay();
	mCustomizationData.SwatchDesc =
		CastChecked<AQPVehicle>(mBuildClass.GetDefaultObject())->GetDefaultSwatchCustomizationOverride(this);
	mCustomizationData.Initialize(AQPGameState::Find(GetWorld()));
	UQPBlueprintFunctionLibrary::ApplyCustomizationPrimitiveData(this, mCustomizationData, mCustomizationData.ColorSlot);
}

void AQPVehicleHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	SetActorLocationAndRotation(hitResult.Location, FRotator(0, ApplyScrollRotationTo(0), 0));
}

AActor* AQPVehicleHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	AQPVehicle* const vehicle = ConstructVehicle(constructionID);
	const AQPCharacterPlayer* const builder = Cast<AQPCharacterPlayer>(mConstructionInstigator.Get());
	if (vehicle && builder)
	{
		vehicle->SetOwningPlayerState(builder->GetControllingPlayerState());
	}
	return vehicle;
}

AQPVehicle* AQPVehicleHologram::ConstructVehicle(FNetConstructionID constructionID)
{
	check(mBuildClass);
	FActorSpawnParameters parameters;
	parameters.bDeferConstruction = true;
	parameters.SpawnCollisionHandlingOverride = MustStandExactlyThere()
													? ESpawnActorCollisionHandlingMethod::AlwaysSpawn
													: ESpawnActorCollisionHandlingMethod::AdjustIfPossibleButAlwaysSpawn;
	AQPVehicle* const vehicle =
		Cast<AQPVehicle>(GetWorld()->SpawnActor<AActor>(mBuildClass.Get(), GetVehicleTransform(), parameters));
	if (!vehicle)
	{
		UE_LOG(LogGame, Warning, TEXT("%s::ConstructVehicle, failed to spawn vehicle of type '%s'"), *GetName(),
			*GetNameSafe(mBuildClass));
		return nullptr;
	}
	vehicle->SetBuiltWithRecipe(mRecipe);
	vehicle->SetNetConstructionID(constructionID);
	vehicle->SetBuildEffectInstigator(mConstructionInstigator);
	ConfigureVehicle(vehicle);
	vehicle->FinishSpawning(FTransform::Identity, true);
	return vehicle;
}
