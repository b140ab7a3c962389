#include "Interface/QPHUD.h"

void AQPHUD::SetSelvoMode(bool hideHUD)
{
	mSelvoMode = hideHUD;
	mOnSelvoModeChanged.Broadcast(hideHUD);
}
