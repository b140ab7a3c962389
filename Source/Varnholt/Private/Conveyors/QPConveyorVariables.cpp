// Console variables without any effect. They exist because configuration files, game options and players still set them.

#include "HAL/IConsoleManager.h"

namespace
{
	template <typename T>
	struct TUnusedVariable
	{
		TUnusedVariable(const TCHAR* name, T value, const TCHAR* help, uint32 flags = ECVF_Default)
			: Variable(name, value, help, flags)
		{
		}
		TAutoConsoleVariable<T> Variable;
	};

	const TUnusedVariable<int32> Numbers[] = {
		{TEXT("conveyor.updateTransforms"), 0, TEXT(""), ECVF_Scalability},
		{TEXT("ZRT.Conveyor.EnableStallingDrawing"), 0, TEXT("Enable / Disable debug drawing for stall debugging"), ECVF_Cheat},
		{TEXT("ZRT.Conveyor.Nanite"), 1, TEXT("0 off, 1 on")},
		{TEXT("r.conveyor.itemsShadow"), 1, TEXT("ZRT: Enabled / Disables conveyor belt shadow casting."), ECVF_Scalability},
		{TEXT("r.conveyor.shadow"), 1, TEXT("ZRT: Enabled / Disables conveyor belt shadow casting."), ECVF_Scalability},
		{TEXT("conveyor.showbounds"), 0, TEXT("ZRT: Show cluster bounds\n= 0 : Off\n= 1 : Bounds\n= 2 : Bounds + New Calculated"),
			ECVF_Cheat},
		{TEXT("ZRT.Conveyor.EnableLodOptimizations"), 1, TEXT("ZRT enable / disable lod tick optimizations"), ECVF_Scalability},
		{TEXT("ZRT.Conveyor.pause"), 0, TEXT("ZRT Pause conveyor item sub system"), ECVF_Cheat},
	};
	const TUnusedVariable<float> StallingDrawingDistance(
		TEXT("ZRT.Conveyor.StallingDrawingDistance"), 20'000.f, TEXT(" "), ECVF_Cheat);
	const TUnusedVariable<bool> Switches[] = {
		{TEXT("QP.ConveyorChain.DebugDrawChainInfo"), false,
			TEXT("If true debug draws the core information about item indexes and segments")},
		{TEXT("QP.ConveyorChain.DebugDrawItemDebt"), false,
			TEXT("Draws information about item debt and how its affecting each items update")},
		{TEXT("QP.ConveyorChain.ResetOnDeltaMismatch"), true,
			TEXT("If true, when clients receive an addition or removal delta from the server and detect a dropped packet they "
				 "will request a reset of that chain.")},
		{TEXT("ZRT.Conveyor.AllowConveyorItemFreeze"), true, TEXT(""), ECVF_Scalability},
	};
}
