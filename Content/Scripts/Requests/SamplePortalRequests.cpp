#include "SamplePortalRequests.h"

#include "Decor/Portals/QPBuildablePortalBase.h"
#include "Decor/QPBuildableCalendar.h"
#include "Environment/QPEventSubsystem.h"
#include "Player/QPServerCall.h"

// FromAfar, because the other portal may be out of the player's reach.
QP_SERVER_CALL(USamplePortalRequests, Server_Link).FromAfar();
void USamplePortalRequests::Server_Link_Implementation(AQPBuildablePortalBase* portal, AQPBuildablePortalBase* other)
{
	if (HasOpen(portal))
	{
		other ? portal->MakeLinkToPortal(other) : portal->DisconnectLinkedPortal();
	}
}

void USamplePortalRequests::Server_Name_Implementation(AQPBuildablePortalBase* portal, const FString& name)
{
	if (HasOpen(portal))
	{
		portal->SetPortalName(FText::AsCultureInvariant(TidyName(name)));
	}
}

void USamplePortalRequests::Server_OpenDoor_Implementation(AQPBuildableCalendar* calendar, int32 door)
{
	const AQPEventSubsystem* const events = AQPEventSubsystem::Get(GetWorld());
	if (HasOpen(calendar) && events && events->CanOpenCalendarSlot(EEvents::EV_Christmas, door))
	{
		calendar->OpenSlot(door);
	}
}
