#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "QPPipeAttachmentSnapTargetInterface.generated.h"

class AQPBuildablePipelineAttachment;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPPipeAttachmentSnapTargetInterface : public UInterface
{
	GENERATED_BODY()
};

/** For content: something that pumps, valves and the like may be built onto. */
class VARNHOLT_API IQPPipeAttachmentSnapTargetInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool IsValidSnapTargetForAttachment(TSubclassOf<AQPBuildablePipelineAttachment> attachmentClass);
	virtual bool IsValidSnapTargetForAttachment_Implementation(TSubclassOf<AQPBuildablePipelineAttachment> attachmentClass)
	{
		return false;
	}
};
