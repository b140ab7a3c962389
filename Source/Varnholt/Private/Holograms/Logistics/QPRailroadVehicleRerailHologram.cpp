#include "Holograms/Logistics/QPRailroadVehicleRerailHologram.h"

#include "Components/StaticMeshComponent.h"
#include "Interface/QPOutlineComponent.h"
#include "Railways/QPRailroadVehicle.h"

AQPRailroadVehicleRerailHologram::AQPRailroadVehicleRerailHologram()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = true;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	RootComponent->SetMobility(EComponentMobility::Static);
}

void AQPRailroadVehicleRerailHologram::Setup(AQPRailroadVehicle* vehicle, UStaticMesh* mesh)
{
	mVehicle = vehicle;
	UStaticMeshComponent* const shown = NewObject<UStaticMeshComponent>(this);
	shown->SetupAttachment(RootComponent);
	shown->SetMobility(EComponentMobility::Static);
	// With this profile, players can aim at the mesh and press the use key, but the mesh blocks no movement.
	shown->SetCollisionProfileName(TEXT("Resource"));
	shown->SetStaticMesh(mesh);
	shown->SetRenderCustomDepth(true);
	shown->RegisterComponent();
}

void AQPRailroadVehicleRerailHologram::Tick(float dt)
{
	Super::Tick(dt);
	if (HasAuthority() && !(mVehicle.IsValid() && mVehicle->IsDerailed()))
	{
		Destroy();
	}
}

// Interaction with the use key, forwarded to the vehicle

bool AQPRailroadVehicleRerailHologram::IsUseable_Implementation() const
{
	return mVehicle.IsValid() && Execute_IsUseable(mVehicle.Get());
}

void AQPRailroadVehicleRerailHologram::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	if (mVehicle.IsValid())
	{
		Execute_OnUse(mVehicle.Get(), byCharacter, state);
	}
}

void AQPRailroadVehicleRerailHologram::OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	if (mVehicle.IsValid())
	{
		Execute_OnUseStop(mVehicle.Get(), byCharacter, state);
	}
}

void AQPRailroadVehicleRerailHologram::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent* componentHit, FUseState& out_useState)
{
	if (mVehicle.IsValid())
	{
		Execute_UpdateUseState(mVehicle.Get(), byCharacter, atLocation, componentHit, out_useState);
	}
}

void AQPRailroadVehicleRerailHologram::StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	UQPOutlineComponent::ShowOutlineFor(byCharacter, this, EOutlineColor::OC_USABLE);
}

void AQPRailroadVehicleRerailHologram::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
	if (mVehicle.IsValid())
	{
		// Removes the outline of the vehicle.
		Execute_StopIsLookedAt(mVehicle.Get(), byCharacter, state);
	}
}

FText AQPRailroadVehicleRerailHologram::GetLookAtDecription_Implementation(
	AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	return mVehicle.IsValid() ? Execute_GetLookAtDecription(mVehicle.Get(), byCharacter, state) : FText();
}
