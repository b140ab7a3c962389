#pragma once

#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "QPBuildableAttachmentMerger.generated.h"

/** Brings the items of several belts onto one, one belt after the other. */
UCLASS()
class VARNHOLT_API AQPBuildableAttachmentMerger : public AQPBuildableConveyorAttachment
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void Factory_Tick(float dt) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

private:
	static constexpr int32 BUFFER_SLOT_INDEX = 0;

	/** The one that is asked first. */
	UPROPERTY(SaveGame)
	int32 mCurrentInputIndex = 0;
};
