#pragma once

#include "SampleThingRequests.h"
#include "Templates/SubclassOf.h"
#include "SampleMachineRequests.generated.h"

class AQPBuildableCircuitSwitch;
class AQPBuildableFactory;
class AQPBuildableManufacturer;
class AQPBuildablePipelinePump;
class AQPBuildablePriorityPowerSwitch;
class AQPBuildableSplitterSmart;
class UQPRecipe;
struct FSplitterSortRule;

/** What players set at machines, switches, pipes and belts. */
UCLASS()
class SAMPLESCRIPTS_API USampleMachineRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** Goes off first when power runs short. */
	static constexpr int32 LowestPriority = 8;
	/** From a priority to the turn in which it goes off, and back. 0 stays 0: never. */
	static constexpr int32 SwapTurnAndPriority(int32 value) { return value == 0 ? 0 : LowestPriority + 1 - value; }

	/** What bears the name of a building: itself, or what the whole world knows of it. Null if players cannot name it. */
	static AActor* FindNamed(AActor* thing);

	/** Among those that are available for the machine, or none. The player gets what is in it. */
	UFUNCTION(Server, Reliable)
	void Server_SetRecipe(AQPBuildableManufacturer* machine, TSubclassOf<UQPRecipe> recipe);
	/** As far as its chips allow. 1 is the speed, and the yield, of a machine without any. */
	UFUNCTION(Server, Reliable)
	void Server_SetClock(AQPBuildableFactory* machine, float clock);
	UFUNCTION(Server, Reliable)
	void Server_SetBoost(AQPBuildableFactory* machine, float boost);
	UFUNCTION(Server, Reliable)
	void Server_SetPaused(AQPBuildableFactory* machine, bool isPaused);
	UFUNCTION(Server, Reliable)
	void Server_SetSwitchOn(AQPBuildableCircuitSwitch* powerSwitch, bool isOn);
	/** 0, for what is never turned off, to `LowestPriority`. */
	UFUNCTION(Server, Reliable)
	void Server_SetPriority(AQPBuildablePriorityPowerSwitch* powerSwitch, int32 priority);
	/** All that go off in the same turn as this one. */
	UFUNCTION(Server, Reliable)
	void Server_SetTurnOn(AQPBuildablePriorityPowerSwitch* powerSwitch, bool isOn);
	/** Which items go to which belt. */
	UFUNCTION(Server, Reliable)
	void Server_SetSortRules(AQPBuildableSplitterSmart* sorter, const TArray<FSplitterSortRule>& rules);
	/** At a pump or valve, in cubic metres a second. Below 0 it lets through what it can. */
	UFUNCTION(Server, Reliable)
	void Server_SetFlowLimit(AQPBuildablePipelinePump* pump, float limit);
	/** Throws away the fluid in the opened tank or pump, or in all that hangs together with it. */
	UFUNCTION(Server, Reliable)
	void Server_Flush(bool isWholeNetwork);
	/** What everybody calls a switch, truck station or drone port from now on. */
	UFUNCTION(Server, Reliable)
	void Server_SetName(AActor* thing, const FString& name);
	/** Of the grids that the opened building hangs on. */
	UFUNCTION(Server, Reliable)
	void Server_ResetFuse();
};
