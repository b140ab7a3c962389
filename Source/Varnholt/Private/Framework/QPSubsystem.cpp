#include "Framework/QPSubsystem.h"

AQPSubsystem::AQPSubsystem()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}
