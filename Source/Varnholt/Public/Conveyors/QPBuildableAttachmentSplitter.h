#pragma once

#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "QPBuildableAttachmentSplitter.generated.h"

/** Distributes the items of one belt to several outputs in turn. Each output has its own slot in the buffer. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableAttachmentSplitter : public AQPBuildableConveyorAttachment
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void Factory_Tick(float dt) override;

private:
	/** Index in mOutputs of the next output. Skipped if it is not connected or its slot is full. */
	UPROPERTY(SaveGame)
	int32 mCurrentOutputIndex = 0;
};
