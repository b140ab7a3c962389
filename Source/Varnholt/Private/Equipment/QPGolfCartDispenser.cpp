#include "Equipment/QPGolfCartDispenser.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/MeshComponent.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Settings/QPFactorySettings.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicle.h"

AQPGolfCartDispenser::AQPGolfCartDispenser()
{
	mEquipmentSlot = EEquipmentSlot::ES_ARMS;
	mDefaultEquipmentActions |= EDefaultEquipmentAction::PrimaryFire;
	mArmAnimation = EArmEquipment::AE_PortableMiner;
}

void AQPGolfCartDispenser::BeginPlay()
{
	Super::BeginPlay();
	if (const UQPFactorySettings* const settings = UQPFactorySettings::Get())
	{
		mValidPlacementMaterial = settings->mDefaultValidPlacementMaterial;
		mInvalidPlacementMaterial = settings->mDefaultInvalidPlacementMaterial;
	}
	UQPBlueprintFunctionLibrary::ApplyDefaultColorPrimitiveData(this);
}

void AQPGolfCartDispenser::SetMaterial(UMaterialInterface* material)
{
	ForEachComponent<UMeshComponent>(false,
		[material](UMeshComponent* mesh)
		{
			for (int32 slot = 0; slot < mesh->GetNumMaterials(); ++slot)
			{
				mesh->SetMaterial(slot, material);
			}
		});
}

void AQPGolfCartDispenser::HandleDefaultEquipmentActionEvent(
	EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	if (action != EDefaultEquipmentAction::PrimaryFire || actionEvent != EDefaultEquipmentActionEvent::Pressed ||
		!IsLocalInstigator())
	{
		return;
	}
	FVector location;
	FRotator rotation;
	if (TraceForPlacementLocation(location, rotation))
	{
		Server_SpawnGolfCart(location, rotation);
	}
	else
	{
		OnFailedPlacement(EGolfCartPlacementError::ERROR_InvalidPlacement);
	}
}

bool AQPGolfCartDispenser::TraceForPlacementLocation(FVector& out_location, FRotator& out_rotation) const
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	const AQPPlayerController* const controller = character ? character->GetQPPlayerController() : nullptr;
	if (!controller)
	{
		return false;
	}
	FVector from;
	FRotator view;
	controller->GetPlayerViewPoint(from, view);
	const FVector to = from + view.Vector() * mCartPlacementDistance;
	FCollisionQueryParams params(TEXT("PlaceCart"), false, this);
	params.AddIgnoredActor(character);
	FHitResult hit;
	const bool isHit =
		GetWorld()->LineTraceSingleByObjectType(hit, from, to, FCollisionObjectQueryParams(ECC_WorldStatic), params);
	out_location = isHit ? hit.Location : to;
	out_rotation = character->GetActorRotation();
	return true;
}

bool AQPGolfCartDispenser::HasRoom(const FVector& location, const FRotator& rotation) const
{
	// Includes the space between the location and the ground, because a vehicle that is placed in the air falls down.
	constexpr double DeepestFall = 10000;
	FHitResult ground;
	const bool hasGround = GetWorld()->LineTraceSingleByObjectType(
		ground, location, location - FVector(0, 0, DeepestFall), FCollisionObjectQueryParams(ECC_WorldStatic));
	const double fall = hasGround ? ground.Distance : 0.;
	const FVector middle = location + FVector(0, 0, (mCartPlacementClearance.Z - fall) / 2);
	const FVector extent = (mCartPlacementClearance + FVector(0, 0, fall)) / 2;
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByChannel(
		overlaps, middle, rotation.Quaternion(), ClearanceChannel, FCollisionShape::MakeBox(extent));
	return !overlaps.ContainsByPredicate([](const FOverlapResult& overlap) { return Cast<AQPVehicle>(overlap.GetActor()); });
}

void AQPGolfCartDispenser::Server_SpawnGolfCart_Implementation(FVector location, FRotator rotation)
{
	// Tolerance in cm for the distance between player and location, because the server receives the player's movement with a delay.
	constexpr double Tolerance = 300;
	if (!mGolfCartClass)
	{
		UE_LOG(LogGame, Error,
			TEXT("AQPGolfCartDispenser::SpawnGolfCart - Could not spawn golf cart because mGolfCartClass is invalid."));
		return;
	}
	AQPCharacterPlayer* const character = GetInstigatorCharacter();
	UQPInventoryComponentEquipment* const hands = character ? character->GetEquipmentSlot(mEquipmentSlot) : nullptr;
	if (!hands || hands->FindSlotForSlottedInEquipment(this) != hands->GetActiveIndex() ||
		FVector::Dist(character->GetPawnViewLocation(), location) > mCartPlacementDistance + Tolerance)
	{
		return;
	}
	if (!HasRoom(location, rotation))
	{
		Client_OnFailedPlacement(EGolfCartPlacementError::ERROR_Clearance);
		return;
	}
	FActorSpawnParameters parameters;
	parameters.Owner = GetOwner();
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	AActor* const cart =
		GetWorld()->SpawnActor<AActor>(mGolfCartClass.Get(), location, character->GetActorRotation(), parameters);
	if (cart)
	{
		ConfigureSpawnedGolfCart(cart);
		// Done last, because removing the last item destroys the dispenser.
		hands->RemoveFromIndex(hands->GetActiveIndex(), 1);
	}
}

void AQPGolfCartDispenser::Client_OnFailedPlacement_Implementation(EGolfCartPlacementError error)
{
	OnFailedPlacement(error);
}

void AQPGolfCartDispenser::ConfigureSpawnedGolfCart_Implementation(AActor* golfCart)
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	AQPVehicle* const vehicle = Cast<AQPVehicle>(golfCart);
	if (vehicle && character)
	{
		vehicle->SetOwningPlayerState(character->GetControllingPlayerState());
	}
}
