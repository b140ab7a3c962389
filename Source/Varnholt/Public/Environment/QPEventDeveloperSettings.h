#pragma once

#include "Common/QPEvents.h"
#include "Engine/DeveloperSettings.h"
#include "QPEventDeveloperSettings.generated.h"

/** Settings with which developers switch seasonal events on or off for themselves. Stored for each user, not in the project. */
UCLASS(Config = EditorPerProjectUserSettings)
class VARNHOLT_API UQPEventDeveloperSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	/** For Blueprints that show an event out of season. Returns EV_None if no event is set. */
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
