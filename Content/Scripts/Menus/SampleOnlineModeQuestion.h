#pragma once

#include "Interface/QPPopupWidgetContent.h"
#include "Settings/QPGameUserSettings.h"
#include "SampleOnlineModeQuestion.generated.h"

/** Asks the player for the online mode: with players of the same platform, or with everybody. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleOnlineModeQuestion : public UQPPopupWidgetContent
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;

private:
	void ShowChoice() const;
	void Choose(ENetlaceMode mode) const;
	UFUNCTION()
	void SamePlatform();
	UFUNCTION()
	void Everybody();
};
