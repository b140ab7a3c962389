#pragma once

#include "SampleThingRequests.h"
#include "SamplePortalRequests.generated.h"

class AQPBuildableCalendar;
class AQPBuildablePortalBase;

/** Where portals lead to, and what opens at the calendar. */
UCLASS()
class SAMPLESCRIPTS_API USamplePortalRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** Null cuts the link that there is. */
	UFUNCTION(Server, Reliable)
	void Server_Link(AQPBuildablePortalBase* portal, AQPBuildablePortalBase* other);
	UFUNCTION(Server, Reliable)
	void Server_Name(AQPBuildablePortalBase* portal, const FString& name);
	/** If its day has come. */
	UFUNCTION(Server, Reliable)
	void Server_OpenDoor(AQPBuildableCalendar* calendar, int32 door);
};
