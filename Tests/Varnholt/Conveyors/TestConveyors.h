#pragma once

#include "Conveyors/QPBuildableAttachmentMerger.h"
#include "Conveyors/QPBuildableAttachmentSplitter.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPBuildableSplitterSmart.h"
#include "TestConveyors.generated.h"

/** 600 units a second: five items. */
UCLASS()
class ATestConveyorBelt : public AQPBuildableConveyorBelt
{
	GENERATED_BODY()
public:
	ATestConveyorBelt() { mSpeed = 600; }
};

/** 1,200 units a second: ten items. */
UCLASS()
class ATestFastBelt : public AQPBuildableConveyorBelt
{
	GENERATED_BODY()
public:
	ATestFastBelt() { mSpeed = 1200; }
};

UCLASS()
class ATestSplitter : public AQPBuildableAttachmentSplitter
{
	GENERATED_BODY()
public:
	ATestSplitter();
};

UCLASS()
class ATestSmartSplitter : public AQPBuildableSplitterSmart
{
	GENERATED_BODY()
public:
	ATestSmartSplitter();
};

UCLASS()
class ATestMerger : public AQPBuildableAttachmentMerger
{
	GENERATED_BODY()
public:
	ATestMerger();
};
