#pragma once

#include "Interface/QPPopupWidgetContent.h"
#include "SampleOnlineModeQuestion.generated.h"

/** How somebody wants to play online. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleOnlineModeQuestion : public UQPPopupWidgetContent
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;

private:
	UFUNCTION()
	void SamePlatform();
	UFUNCTION()
	void Everybody();
};
