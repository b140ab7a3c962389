#include "HAL/Event.h"

#include "HAL/Futex.h"

void FEvent::Trigger()
{
	IsTriggered = 1;
	UE::Futex::Wake(IsTriggered, 1);
}

bool FEvent::Wait(uint32 milliseconds)
{
	if (IsTriggered.Exchange(0))
	{
		return true;
	}
	UE::Futex::Wait(IsTriggered, 0, double(milliseconds) / 1000.);
	return IsTriggered.Exchange(0) != 0;
}
