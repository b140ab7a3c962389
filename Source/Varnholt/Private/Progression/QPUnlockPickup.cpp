#include "Progression/QPUnlockPickup.h"

#include "Character/QPCharacterPlayer.h"
#include "Common/QPUseState.h"
#include "Components/SphereComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Customization/QPPlayerCustomizationDesc.h"
#include "Engine/GameInstance.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Framework/QPGameplayEvents.h"
#include "GameFramework/PlayerController.h"
#include "Net/Replication.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlocks.h"
#include "SignalrySubsystem.h"

void AQPUnlockPickup::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPUnlockPickup, mPickupState);
}

void AQPUnlockPickup::BeginPlay()
{
	AQPSchematicManager* const schematics = HasAuthority() ? AQPSchematicManager::Get(GetWorld()) : nullptr;
	if (schematics)
	{
		if (mSchematic && schematics->IsSchematicPurchased(mSchematic))
		{
			mPickupState = ESchematicPickupState::Collected;
		}
		else if (mPickupState == ESchematicPickupState::Unknown)
		{
			mPickupState = ESchematicPickupState::Available;
		}
		schematics->PurchasedSchematicDelegate.AddUniqueDynamic(this, &AQPUnlockPickup::SomeSchematicPurchased);
	}
	Super::BeginPlay();
	UpdateVisuals();
}

void AQPUnlockPickup::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld()))
	{
		schematics->PurchasedSchematicDelegate.RemoveDynamic(this, &AQPUnlockPickup::SomeSchematicPurchased);
	}
}

void AQPUnlockPickup::SomeSchematicPurchased(TSubclassOf<UQPSchematic> purchasedSchematic)
{
	if (purchasedSchematic && purchasedSchematic == mSchematic)
	{
		SetCollected();
	}
}

void AQPUnlockPickup::SetCollected()
{
	FlushNetDormancy();
	mPickupState = ESchematicPickupState::Collected;
	UpdateVisuals();
	ForceNetUpdate();
}

// Picking up

bool AQPUnlockPickup::IsUseable_Implementation() const
{
	return mSchematic && mPickupState == ESchematicPickupState::Available;
}

void AQPUnlockPickup::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	if (HasAuthority() && IsUseable_Implementation())
	{
		PickUpByCharacter(byCharacter);
	}
}

FText AQPUnlockPickup::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	return state.State == UQPUseState_Valid::StaticClass()
			   ? FText::Format(FText::FromStringTable(TEXT("Buildables_UI"), TEXT("UnlockPickup/LookAtDescription/Pattern")),
					 byCharacter->GetUseKeyName(), UQPSchematic::GetSchematicDisplayName(mSchematic))
			   : FText();
}

void AQPUnlockPickup::PickUpByCharacter(AQPCharacterPlayer* byCharacter)
{
	AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld());
	check(schematics);
	if (mSchematic && !schematics->IsSchematicPurchased(mSchematic))
	{
		if (!schematics->CanGive(mSchematic, byCharacter))
		{
			return;
		}
		schematics->GiveAccessToSchematic(mSchematic, byCharacter);
		const bool isTape =
			UQPSchematic::GetUnlocks(mSchematic)
				.ContainsByPredicate([](const UQPUnlock* unlock) { return unlock && unlock->IsA<UQPUnlockTape>(); });
		if (isTape)
		{
			USignalrySubsystem::Tell(
				GetGameInstance(), QPGameplayEvents::PickedUpBoomboxTape, {byCharacter->GetController<APlayerController>()});
		}
	}
	SetCollected();
	Multicast_PlayPickupEffect(byCharacter);
}

void AQPUnlockPickup::Multicast_PlayPickupEffect_Implementation(AQPCharacterPlayer* byCharacter)
{
	PlayPickupEffect(byCharacter);
}

// Player customizations

AQPUnlockPickup_Customization::AQPUnlockPickup_Customization()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	RootComponent->SetMobility(EComponentMobility::Static);
	mStaticMeshComponent = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("StaticMesh"));
	mStaticMeshComponent->SetupAttachment(RootComponent);
	mStaticMeshComponent->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	mStaticMeshComponent->SetMobility(EComponentMobility::Static);
	mStaticMeshComponent->SetCanEverAffectNavigation(false);
	mSphereComponent = CreateDefaultSubobject<USphereComponent>(TEXT("Sphere"));
	mSphereComponent->SetupAttachment(mStaticMeshComponent);
	mSphereComponent->SetCollisionProfileName(TEXT("BlockAll"));
	mSphereComponent->SetCollisionEnabled(ECollisionEnabled::QueryAndPhysics);
	mSphereComponent->SetCanEverAffectNavigation(false);
}

void AQPUnlockPickup_Customization::UpdateVisuals_Implementation()
{
	const bool isAvailable = GetPickupState() == ESchematicPickupState::Available;
	if (isAvailable)
	{
		UpdateMesh();
	}
	mStaticMeshComponent->SetVisibility(isAvailable, true);
	mSphereComponent->SetCollisionEnabled(isAvailable ? ECollisionEnabled::QueryAndPhysics : ECollisionEnabled::NoCollision);
}

UStaticMesh* AQPUnlockPickup_Customization::FindMesh() const
{
	if (mPickupMesh || !mSchematic)
	{
		return mPickupMesh;
	}
	for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(mSchematic))
	{
		const UQPUnlockCustomization* const looks = Cast<UQPUnlockCustomization>(unlock);
		for (const TSubclassOf<UQPPlayerCustomizationDesc>& type :
			looks ? looks->GetCustomizationDescriptors() : TArray<TSubclassOf<UQPPlayerCustomizationDesc>>())
		{
			if (UStaticMesh* const mesh = type ? type.GetDefaultObject()->GetRepresentationMesh() : nullptr)
			{
				return mesh;
			}
		}
	}
	return nullptr;
}

void AQPUnlockPickup_Customization::UpdateMesh()
{
	// A static component cannot change its scale.
	mStaticMeshComponent->SetMobility(EComponentMobility::Movable);
	if (UStaticMesh* const mesh = FindMesh())
	{
		mStaticMeshComponent->SetStaticMesh(mesh);
		const FVector size = mesh->GetBoundingBox().GetSize();
		if (mPickupMeshSize > 0.f && size.Z > 0.)
		{
			const float scale = float(mPickupMeshSize / (size.Z * 0.5));
			mStaticMeshComponent->SetRelativeScale3D(FVector(size.X * 0.5, size.Y * 0.5, size.Z * 0.5) * scale * 0.01);
		}
	}
	if (const UStaticMesh* const shown = mStaticMeshComponent->GetStaticMesh())
	{
		const FBox box = shown->GetBoundingBox();
		mSphereComponent->SetRelativeLocation(box.GetCenter());
		mSphereComponent->SetSphereRadius(
			float(mStaticMeshComponent->GetRelativeScale3D().GetMax() * box.GetExtent().GetMax()), true);
	}
	mStaticMeshComponent->SetMobility(EComponentMobility::Static);
}
