#include "Storage/QPCrate.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/SceneComponent.h"
#include "Engine/Texture2D.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Net/Replication.h"

AQPCrate::AQPCrate()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
}

void AQPCrate::PostActorCreated()
{
	Super::PostActorCreated();
	mInventory = UQPInventoryLibrary::CreateInventoryComponent(this, TEXT("Inventory"));
	check(mInventory);
	mInventory->OnItemRemovedDelegate.AddDynamic(this, &AQPCrate::OnInventoryItemRemoved);
	mInventory->mItemFilter.BindUObject(this, &AQPCrate::FilterInventoryClasses);
	// The server and each client create this component with the same name, so that replication can identify it by its name.
	mInventory->SetNetAddressable();
	mInventory->SetIsReplicated(true);
}

void AQPCrate::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		AddAsRepresentation();
		AQPItemPickup_Spawnable::LetFallFromVehicle(this);
	}
}

void AQPCrate::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority() && !GetWorld()->bIsTearingDown)
	{
		RemoveAsRepresentation();
	}
	if (reason == EEndPlayReason::Destroyed)
	{
		// Objects that lie on this crate fall to the ground.
		AQPItemPickup_Spawnable::LetFall(GetWorld(), GetComponentsBoundingBox());
	}
	Super::EndPlay(reason);
}

void AQPCrate::OnInventoryItemRemoved(TSubclassOf<UQPItemDescriptor>, int32, UQPInventoryComponent*)
{
	DestroyIfEmpty();
}

void AQPCrate::PostLoadGame_Implementation(int32, int32)
{
	DestroyIfEmpty();
}

void AQPCrate::DestroyIfEmpty()
{
	if (HasAuthority() && mInventory->IsEmpty())
	{
		Destroy();
	}
}

bool AQPCrate::IsUseable_Implementation() const
{
	return mInventory && !mInventory->IsEmpty();
}

void AQPCrate::RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	mInteractingPlayers.AddUnique(player);
	SetNetDormancy(DORM_Awake);
	FlushNetDormancy();
}

void AQPCrate::UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	mInteractingPlayers.Remove(player);
	if (mInteractingPlayers.IsEmpty())
	{
		SetNetDormancy(DORM_DormantAll);
	}
}

// Map marker

UTexture2D* AQPCrate::GetActorRepresentationTexture()
{
	switch (mCrateType)
	{
	case EQPCrateType::CT_DismantleCrate:
		return mDismantleCrateIcon;
	case EQPCrateType::CT_DeathCrate:
		return mDeathCrateIcon;
	default:
		return mCrateIcon;
	}
}

FText AQPCrate::GetActorRepresentationText()
{
	switch (mCrateType)
	{
	case EQPCrateType::CT_DismantleCrate:
		return mDismantleCrateText;
	case EQPCrateType::CT_DeathCrate:
		return mDeathCrateText;
	default:
		return mMapText;
	}
}

ERepresentationType AQPCrate::GetActorRepresentationType()
{
	switch (mCrateType)
	{
	case EQPCrateType::CT_DismantleCrate:
		return ERepresentationType::RT_DismantleCrate;
	case EQPCrateType::CT_DeathCrate:
		return ERepresentationType::RT_DeathCrate;
	default:
		return ERepresentationType::RT_Crate;
	}
}

void AQPCrate::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPCrate, mInventory);
	DOREPLIFETIME_CONDITION(AQPCrate, mCrateType, COND_InitialOnly);
}
