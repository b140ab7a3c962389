#pragma once

#include "GameFramework/Info.h"
#include "QPAdminInterface.generated.h"

/** What a player with admin rights may ask of the server. */
UCLASS(Config = Engine)
class VARNHOLT_API AQPAdminInterface : public AInfo
{
	GENERATED_BODY()
public:
	AQPAdminInterface()
	{
		bReplicates = true;
		bOnlyRelevantToOwner = true;
	}
};
