#include "Items/QPItemPickup_Spawnable.h"

#include "AkAudioEvent.h"
#include "AkGameplayStatics.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/World.h"
#include "Environment/QPDropPod.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Items/QPItemPickupMarker.h"
#include "Resources/QPResourceSettings.h"

AQPItemPickup_Spawnable::AQPItemPickup_Spawnable()
{
	constexpr float DrawDistance = 10000.f;
	mMeshComponent = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("Mesh"));
	mMeshComponent->SetMobility(EComponentMobility::Stationary);
	mMeshComponent->SetCachedMaxDrawDistance(DrawDistance);
	RootComponent = mMeshComponent;
}

void AQPItemPickup_Spawnable::UpdateMesh()
{
	mMeshComponent->SetStaticMesh(UQPItemDescriptor::GetItemMesh(GetPickupItemClass()));
	mMeshComponent->SetMobility(EComponentMobility::Static);
	mMeshComponent->SetCollisionResponseToChannel(ECC_Pawn, ECR_Ignore);
}

void AQPItemPickup_Spawnable::BeginPlay()
{
	UpdateMesh();
	Super::BeginPlay();
	if (Exchange(mPlaySpawnEffect, false))
	{
		PlaySpawnEffect();
	}
	AQPBuildableSubsystem* const buildings = IsEquipment() ? AQPBuildableSubsystem::Get(GetWorld()) : nullptr;
	if (buildings)
	{
		OnColorUpdated(0);
		buildings->mOnColorIndexChanged.AddDynamic(this, &AQPItemPickup_Spawnable::OnColorUpdated);
	}
	if (HasAuthority())
	{
		LetFallFromVehicle(this);
	}
	if (HasAuthority() && !mPickupMarker && UQPItemDescriptor::NeedsPickupMapMarker(GetPickupItemClass()))
	{
		FActorSpawnParameters parameters;
		parameters.Owner = this;
		parameters.OverrideLevel = GetLevel();
		mPickupMarker =
			GetWorld()->SpawnActor<AQPItemPickupMarker>(AQPItemPickupMarker::StaticClass(), GetActorTransform(), parameters);
		mPickupMarker->SetItemDescriptor(GetPickupItemClass());
	}
}

void AQPItemPickup_Spawnable::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason == EEndPlayReason::Destroyed)
	{
		// Objects that lie on this pickup fall to the ground.
		LetFall(GetWorld(), GetComponentsBoundingBox());
	}
	Super::EndPlay(reason);
	if (AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld()))
	{
		buildings->mOnColorIndexChanged.RemoveDynamic(this, &AQPItemPickup_Spawnable::OnColorUpdated);
	}
	if (mPickupMarker && !GetWorld()->bIsTearingDown)
	{
		mPickupMarker->Destroy();
		mPickupMarker = nullptr;
	}
}

bool AQPItemPickup_Spawnable::ShouldBeRegisteredForPickup() const
{
	return GetOwner() && GetOwner()->IsA<AQPDropPod>();
}

void AQPItemPickup_Spawnable::OnColorUpdated(uint8 index)
{
	const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld());
	if (index != 0 || !buildings)
	{
		return;
	}
	const FFactoryCustomizationColorSlot& colors = buildings->GetColorSlot_Data(0);
	ForEachComponent<UPrimitiveComponent>(false,
		[&colors](UPrimitiveComponent* component)
		{
			component->SetCustomPrimitiveDataVector3(CustomizationValue::PrimaryColor, FVector(colors.PrimaryColor));
			component->SetCustomPrimitiveDataVector3(CustomizationValue::SecondaryColor, FVector(colors.SecondaryColor));
		});
}

UAkAudioEvent* AQPItemPickup_Spawnable::GetDefaultPickupSound()
{
	const UClass* const standard = UQPResourceSettings::Get()->mItemDropClass.LoadSynchronous();
	const AQPItemPickup_Spawnable* const defaults =
		standard ? Cast<AQPItemPickup_Spawnable>(standard->GetDefaultObject()) : nullptr;
	return defaults ? defaults->mPickupSound.Get() : nullptr;
}

void AQPItemPickup_Spawnable::PlayPickupEffectImpl()
{
	Super::PlayPickupEffectImpl();
	UAkAudioEvent* const sound = mPickupSound ? mPickupSound.Get() : GetDefaultPickupSound();
	if (sound)
	{
		UAkGameplayStatics::PostEventAtLocation(sound, GetActorLocation(), GetActorRotation(), this);
	}
}

void AQPItemPickup_Spawnable::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent* componentHit, FUseState& out_useState)
{
	check(byCharacter);
	Super::UpdateUseState_Implementation(byCharacter, atLocation, componentHit, out_useState);
	if (byCharacter->IsLocallyControlled())
	{
		const bool isValid = out_useState.State == UQPUseState_Valid::StaticClass();
		UQPBlueprintFunctionLibrary::ShowOutline(mMeshComponent, isValid ? EOutlineColor::OC_USABLE : EOutlineColor::OC_RED);
	}
}

void AQPItemPickup_Spawnable::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	check(byCharacter);
	Super::StopIsLookedAt_Implementation(byCharacter, state);
	UQPBlueprintFunctionLibrary::HideOutline(mMeshComponent);
}
