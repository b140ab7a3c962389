#pragma once

#include "SampleThingRequests.h"
#include "SamplePortalRequests.generated.h"

class AQPBuildableCalendar;
class AQPBuildablePortalBase;

/** Requests for portals and calendars. */
UCLASS()
class SAMPLESCRIPTS_API USamplePortalRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** Links two portals. Null removes the current link. */
	UFUNCTION(Server, Reliable)
	void Server_Link(AQPBuildablePortalBase* portal, AQPBuildablePortalBase* other);
	UFUNCTION(Server, Reliable)
	void Server_Name(AQPBuildablePortalBase* portal, const FString& name);
	/** Opens a door of the calendar if its day has come. */
	UFUNCTION(Server, Reliable)
	void Server_OpenDoor(AQPBuildableCalendar* calendar, int32 door);
};
