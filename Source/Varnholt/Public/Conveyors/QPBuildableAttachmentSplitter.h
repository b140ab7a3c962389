#pragma once

#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "QPBuildableAttachmentSplitter.generated.h"

/** Shares one belt's items out among several, one after the other. Each output has a slot of the buffer. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableAttachmentSplitter : public AQPBuildableConveyorAttachment
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void Factory_Tick(float dt) override;

private:
	/** The one that gets the next item, if it can. */
	UPROPERTY(SaveGame)
	int32 mCurrentOutputIndex = 0;
};
