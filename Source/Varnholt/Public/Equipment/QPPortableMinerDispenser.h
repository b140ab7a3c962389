#pragma once

#include "Equipment/QPEquipment.h"
#include "Items/QPItemDescriptor.h"
#include "QPPortableMinerDispenser.generated.h"

class AQPPortableMiner;
class AQPResourceNode;
class USkeletalMeshComponent;

/** Places a portable miner on the resource node that the player looks at. All players see a preview. Each miner costs one item. */
UCLASS()
class VARNHOLT_API AQPPortableMinerDispenser : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPPortableMinerDispenser();
	void Tick(float dt) override;
	void UnEquip() override;

	/** Returns true if a portable miner can be placed on the node. */
	UFUNCTION(BlueprintPure)
	bool IsResourceNodeValid(const AQPResourceNode* resourceNode) const;

protected:
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;

	UFUNCTION(Server, Reliable)
	void Server_SpawnPortableMiner(FVector location, AQPResourceNode* resourceNode);
	UFUNCTION(Server, Unreliable)
	void Server_UpdateHologramLocation(FVector location, bool valid, bool visible);
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_UpdateHologramLocation(FVector location, bool valid, bool visible);
	void Local_UpdateHologramLocation(const FVector& location, bool valid, bool visible);

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPPortableMiner> mPortableMinerClass;
	UPROPERTY(EditDefaultsOnly)
	TArray<EResourceForm> mAllowedResourceForms;
	/** The mesh is set in the Blueprint class. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USkeletalMeshComponent> mHologramMeshComponent;

private:
	AQPResourceNode* GetLookedAtNode() const;
	/** Finds the location in reach that the player looks at. Returns false if there is none. */
	bool TraceForPortableMinerPlacementLocation(FVector& out_location) const;
	FVector GetPlacementLocation() const;
	bool IsBeingTakenOut() const;
	void ShowHologram(const FVector& location, bool valid, bool visible);
};
