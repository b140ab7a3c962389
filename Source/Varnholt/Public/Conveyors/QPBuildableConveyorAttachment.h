#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableConveyorAttachment.generated.h"

class UQPInventoryComponent;

/**
 * Base class of splitters and mergers, which are built between belts.
 *
 * Takes items from its inputs into a buffer, from which the connected belts pull them. In each factory step, the server ticks splitters and
 * mergers after the machines and before the conveyors. When a splitter or merger is dismantled, the belts before and behind it are joined
 * again.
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
	/** Logs a warning if there is more than one input or only one output. Called by splitters in BeginPlay. */
	void WarnOfUselessConnections() const;
	/** Takes the next item of an input into a buffer slot. Returns false if the input has none. */
	bool TakeIntoSlot(UQPFactoryConnectionComponent* input, int32 slot);

	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySize = 9;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mBufferInventory;

	// Connections, sorted by the number in their names. Empty on clients.
	TArray<UQPFactoryConnectionComponent*> mInputs;
	TArray<UQPFactoryConnectionComponent*> mOutputs;

private:
	void FindConnections();
};

/** Base class that some Blueprint classes derive from. Adds nothing to its parent. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableConveyorAttachmentLightweight : public AQPBuildableConveyorAttachment
{
	GENERATED_BODY()
};
