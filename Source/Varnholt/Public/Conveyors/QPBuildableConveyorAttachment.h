#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableConveyorAttachment.generated.h"

/** Sits between belts and splits or merges what they carry. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableConveyorAttachment : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableConveyorAttachment();
};
