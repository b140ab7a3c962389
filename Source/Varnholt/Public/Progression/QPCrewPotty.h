#pragma once

#include "Buildables/QPBuildable.h"
#include "Online/QPConditionalReplicationInterface.h"
#include "QPCrewPotty.generated.h"

class UQPInventoryComponent;

/** Washroom of the trading post. Players can store one item in it. */
UCLASS()
class VARNHOLT_API AQPCrewPotty : public AQPBuildable, public IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	AQPCrewPotty();
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetStorageInventory() const { return mStorageInventory; }

	void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	/** This building has no conditional properties of its own. Its inventory component replicates the contents. */
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override {}
	bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const override;

private:
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mStorageInventory;
	UPROPERTY(Transient, Replicated)
	FQPConditionalPropertyReplicator mPropertyReplicator;
};
