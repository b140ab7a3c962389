#pragma once

#include "Environment/QPRadiationInterface.h"
#include "GameFramework/GameMode.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPLegacyItemStateActorInterface.h"
#include "UObject/CoreNet.h"
#include "ItemsGame.generated.h"

// Helpers for tests of items

/** A game with the services of the module. Its players can request recipes. */
UCLASS()
class AItemsGameMode : public AGameMode
{
	GENERATED_BODY()
public:
	AItemsGameMode();
	void InitGameState() override;
	void PostLogin(APlayerController* newPlayer) override;
};

USTRUCT()
struct FTestItemState
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	int32 Charge = 0;
	UPROPERTY(SaveGame)
	FString Label;
};

/** Writes references to objects as paths. */
UCLASS()
class UPathPackageMap : public UPackageMap
{
	GENERATED_BODY()
public:
	bool SerializeObject(FArchive& archive, UClass* type, UObject*& object) override;
};

/** An actor with a replicated inventory. */
UCLASS()
class ATestCrate : public AActor
{
	GENERATED_BODY()
public:
	ATestCrate();

	UPROPERTY()
	TObjectPtr<UQPInventoryComponent> Inventory;
	UPROPERTY()
	TObjectPtr<UQPInventoryComponent> Trash;
};

/** An actor with a replicated stack. In older saves, such actors held the state of an item. */
UCLASS()
class ATestItemHolder : public AActor, public IQPLegacyItemStateActorInterface
{
	GENERATED_BODY()
public:
	ATestItemHolder();
	FQPDynamicStruct ConvertToItemState(TSubclassOf<UQPItemDescriptor> itemClass) const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(Replicated)
	FInventoryStack Stack;
	int32 Charge = 0;
};

/** Receives radiation while IsExposed is true. */
UCLASS()
class ATestReceiver : public AActor, public IQPRadiationInterface
{
	GENERATED_BODY()
public:
	ATestReceiver();
	bool CanReceiveRadiation_Implementation() const override { return IsExposed; }
	void ReceiveRadiation_Implementation(
		float amount, float duration, FVector direction, TSubclassOf<UDamageType> damageType) override;

	bool IsExposed = true;
	/** Radiation in the last frame. */
	float Amount = 0.f;
	FVector Direction = FVector::ZeroVector;
	int32 Calls = 0;
};
