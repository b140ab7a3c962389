#include "Conveyors/QPBuildableConveyorAttachment.h"

AQPBuildableConveyorAttachment::AQPBuildableConveyorAttachment()
{
	mFactoryTickFunction.bCanEverTick = true;
}
