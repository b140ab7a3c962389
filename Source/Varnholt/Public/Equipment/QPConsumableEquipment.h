#pragma once

#include "Equipment/QPEquipment.h"
#include "QPConsumableEquipment.generated.h"

class UQPConsumableDescriptor;

/** Holds items that can be eaten, drunk or used up in another way. Blueprints play the effects, and call Consume at their end. */
UCLASS()
class VARNHOLT_API AQPConsumableEquipment : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPConsumableEquipment();

	/** Uses up one item and applies its effect. Only works on the player's own computer. */
	UFUNCTION(BlueprintCallable)
	void Consume();
	/** Returns the class of the items that the player holds, or null. out_numConsumeables is their number. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPConsumableDescriptor> GetConsumeable(int32& out_numConsumeables) const;

	/** Called on the server and all clients. */
	UFUNCTION(BlueprintNativeEvent)
	void PlayConsumeEffects(const UQPConsumableDescriptor* consumable);
	virtual void PlayConsumeEffects_Implementation(const UQPConsumableDescriptor* consumable) {}

protected:
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;
	UFUNCTION(Server, Reliable)
	void Server_Consume();
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_PlayConsumeEffects(TSubclassOf<UQPConsumableDescriptor> consumable);
};
