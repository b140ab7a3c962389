#pragma once

#include "Equipment/QPEquipment.h"
#include "QPConsumableEquipment.generated.h"

class UQPConsumableDescriptor;

/** Holds what can be eaten, drunk or otherwise used up. Content plays the effects, and says with Consume when it is down. */
UCLASS()
class VARNHOLT_API AQPConsumableEquipment : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPConsumableEquipment();

	/** On the player's own machine: takes one piece, and does its wearer what that does. Elsewhere nothing happens. */
	UFUNCTION(BlueprintCallable)
	void Consume();
	/** What is in the hands, and how many. Null for nothing. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPConsumableDescriptor> GetConsumeable(int32& out_numConsumeables) const;

	/** On every machine. */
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
