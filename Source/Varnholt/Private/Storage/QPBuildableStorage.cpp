#include "Storage/QPBuildableStorage.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/Structures/QPStackableStorageHologram.h"
#include "Inventory/QPInventoryComponent.h"

AQPBuildableStorage::AQPBuildableStorage(const FObjectInitializer& initializer)
	: Super(initializer.DoNotCreateDefaultSubobject(PowerInfoName).DoNotCreateDefaultSubobject(InventoryPotentialName))
{
	mHologramClass = AQPStackableStorageHologram::StaticClass();
	mStorageInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("StorageInventory"));
	mStorageInventory->SetIsReplicatedByDefault(true);
	mForceNetUpdateOnRegisterPlayer = true;
	mToggleDormancyOnInteraction = true;
}

void AQPBuildableStorage::BeginPlay()
{
	Super::BeginPlay();
	mStorageInventory->SetDefaultSize(mInventorySizeX * mInventorySizeY);
	mStorageInventory->SetReplicationRelevancyOwner(this);
	if (!HasAuthority())
	{
		return;
	}
	ForEachComponent<UQPFactoryConnectionComponent>(false,
		[this](UQPFactoryConnectionComponent* connection)
		{
			if (connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
			{
				connection->SetInventory(mStorageInventory);
			}
		});
	CollectFromBelts();
}

void AQPBuildableStorage::Factory_CollectInput_Implementation()
{
	Factory_CollectInto(mStorageInventory);
}
