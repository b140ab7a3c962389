#pragma once

#include "Engine/DeveloperSettings.h"
#include "Environment/QPEvents.h"
#include "QPEventDeveloperSettings.generated.h"

/** What developers want of seasonal events on their own machines. */
UCLASS(Config = EditorPerProjectUserSettings)
class VARNHOLT_API UQPEventDeveloperSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	/** For content that shows a season out of its time; EV_None when nobody wants that. */
	UFUNCTION(BlueprintPure)
	static EEvents GetCurrentOverwrittenEvent()
	{
		return ShouldOverwriteEvent() ? GetDefault<UQPEventDeveloperSettings>()->mOverwrittenEvent : EEvents::EV_None;
	}
	UFUNCTION(BlueprintPure)
	static bool ShouldOverwriteEvent()
	{
		const UQPEventDeveloperSettings* const settings = GetDefault<UQPEventDeveloperSettings>();
		return !settings->mDisableEvents && settings->mOverwrittenEvent != EEvents::EV_None;
	}

	UPROPERTY(EditAnywhere, Config)
	bool mDisableEvents = false;
	UPROPERTY(EditAnywhere, Config)
	EEvents mOverwrittenEvent = EEvents::EV_None;
};
