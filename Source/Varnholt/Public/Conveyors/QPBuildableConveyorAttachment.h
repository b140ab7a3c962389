#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableConveyorAttachment.generated.h"

class UQPInventoryComponent;

/**
 * Sits between belts and splits or merges what they carry.
 *
 * Takes items from its inputs into a buffer, out of which the belts behind it pull them. That happens at the server only, in a pass of
 * the factory between machines and conveyors. Taken down, it leaves one belt where there were two.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableConveyorAttachment : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableConveyorAttachment();

	void BeginPlay() override;
	void Dismantle_Implementation() override;
	bool ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const override;

protected:
	/** For splitters, after they have begun to play. */
	void WarnOfUselessConnections() const;
	/** Puts the next item of an input into a slot. False when there is none. */
	bool TakeIntoSlot(UQPFactoryConnectionComponent* input, int32 slot);

	/** Slots of the buffer. */
	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySize = 9;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mBufferInventory;

	// In the order of the numbers in their names. Empty on clients.
	TArray<UQPFactoryConnectionComponent*> mInputs;
	TArray<UQPFactoryConnectionComponent*> mOutputs;

private:
	void FindConnections();
};

/** For content to derive from. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableConveyorAttachmentLightweight : public AQPBuildableConveyorAttachment
{
	GENERATED_BODY()
};
