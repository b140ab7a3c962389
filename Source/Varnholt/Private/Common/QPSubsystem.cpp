#include "Common/QPSubsystem.h"

AQPSubsystem::AQPSubsystem()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}
