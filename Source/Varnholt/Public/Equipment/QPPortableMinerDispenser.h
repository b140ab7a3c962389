#pragma once

#include "Equipment/QPEquipment.h"
#include "Items/QPItemDescriptor.h"
#include "QPPortableMinerDispenser.generated.h"

class AQPPortableMiner;
class AQPResourceNode;
class USkeletalMeshComponent;

/** Puts a portable miner down on the node that its player looks at. Everybody sees where it would stand. Each costs one item. */
UCLASS()
class VARNHOLT_API AQPPortableMinerDispenser : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPPortableMinerDispenser();
	void Tick(float dt) override;
	void UnEquip() override;

	/** Whether one may stand there. */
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
	/** Content gives it the miner's shape. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USkeletalMeshComponent> mHologramMeshComponent;

private:
	AQPResourceNode* GetLookedAtNode() const;
	/** Where the player looks, as far as it reaches. False if nothing is there. */
	bool TraceForPortableMinerPlacementLocation(FVector& out_location) const;
	FVector GetPlacementLocation() const;
	bool IsBeingTakenOut() const;
	void ShowHologram(const FVector& location, bool valid, bool visible);
};
