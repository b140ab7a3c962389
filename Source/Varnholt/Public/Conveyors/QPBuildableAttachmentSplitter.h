#pragma once

#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "QPBuildableAttachmentSplitter.generated.h"

/** Shares one belt's items out among several. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableAttachmentSplitter : public AQPBuildableConveyorAttachment
{
	GENERATED_BODY()
};
