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

/** Implemented by Blueprint classes of buildings onto which pumps, valves and similar attachments can be built */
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
