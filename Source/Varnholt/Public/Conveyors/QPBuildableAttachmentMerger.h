#pragma once

#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "QPBuildableAttachmentMerger.generated.h"

/** Merges the items of several belts onto one. The inputs take turns. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableAttachmentMerger : public AQPBuildableConveyorAttachment
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void Factory_Tick(float dt) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

private:
	static constexpr int32 BUFFER_SLOT_INDEX = 0;

	/** Index in mInputs of the input that is tried first for the next item. */
	UPROPERTY(SaveGame)
	int32 mCurrentInputIndex = 0;
};
