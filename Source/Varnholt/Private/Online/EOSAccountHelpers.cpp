#include "Online/EOSAccountHelpers.h"

#include "Framework/QPLocalPlayer.h"

bool FEOSAccountHelpers::GetZrtEosSessionIdFromPresence(const FPlayerPresenceState& presence, FString& out_sessionId)
{
	for (const TPair<FString, FString>& attribute : presence.Attributes)
	{
		if (attribute.Key == TEXT("SES_ZRT_SessionId"))
		{
			out_sessionId = attribute.Value;
			return true;
		}
	}
	return false;
}
