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

/** Requests for the settings of machines, switches, pipes and sorters. */
UCLASS()
class SAMPLESCRIPTS_API USampleMachineRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** Switches with this priority are turned off first when power runs short. */
	static constexpr int32 LowestPriority = 8;
	/** Converts a priority to the turn in which the switch goes off, and back. 0 means never, and stays 0. */
	static constexpr int32 SwapTurnAndPriority(int32 value) { return value == 0 ? 0 : LowestPriority + 1 - value; }

	/** Returns the actor that stores the building's name: the building itself, or its info actor. Null if players cannot name it. */
	static AActor* FindNamed(AActor* thing);

	/** Sets one of the available recipes, or none. Moves the machine's content to the player. */
	UFUNCTION(Server, Reliable)
	void Server_SetRecipe(AQPBuildableManufacturer* machine, TSubclassOf<UQPRecipe> recipe);
	/**
	 * Sets the clock speed, up to the limit that the machine's speed chips allow. 1 is normal speed. Server_SetBoost is limited in the same
	 * way.
	 */
	UFUNCTION(Server, Reliable)
	void Server_SetClock(AQPBuildableFactory* machine, float clock);
	UFUNCTION(Server, Reliable)
	void Server_SetBoost(AQPBuildableFactory* machine, float boost);
	UFUNCTION(Server, Reliable)
	void Server_SetPaused(AQPBuildableFactory* machine, bool isPaused);
	UFUNCTION(Server, Reliable)
	void Server_SetSwitchOn(AQPBuildableCircuitSwitch* powerSwitch, bool isOn);
	/** Sets a priority from 0 (never turned off) to `LowestPriority`. */
	UFUNCTION(Server, Reliable)
	void Server_SetPriority(AQPBuildablePriorityPowerSwitch* powerSwitch, int32 priority);
	/** Turns all switches on or off that have the same priority as this one. */
	UFUNCTION(Server, Reliable)
	void Server_SetTurnOn(AQPBuildablePriorityPowerSwitch* powerSwitch, bool isOn);
	/** Adds a rule that sends an item to one of the outputs. An item may have several rules. */
	UFUNCTION(Server, Reliable)
	void Server_AddSortRule(AQPBuildableSplitterSmart* sorter, const FSplitterSortRule& rule);
	UFUNCTION(Server, Reliable)
	void Server_RemoveSortRule(AQPBuildableSplitterSmart* sorter, const FSplitterSortRule& rule);
	/** Sets the maximum flow of a pump or valve, in cubic meters per second. Negative for no limit. */
	UFUNCTION(Server, Reliable)
	void Server_SetFlowLimit(AQPBuildablePipelinePump* pump, float limit);
	/** Destroys the fluid in the opened tank or pump, or in the whole pipe network. */
	UFUNCTION(Server, Reliable)
	void Server_Flush(bool isWholeNetwork);
	/** Renames a switch, truck station or drone station for all players. */
	UFUNCTION(Server, Reliable)
	void Server_SetName(AActor* thing, const FString& name);
	/** Resets the fuse of each circuit that the opened building is connected to. */
	UFUNCTION(Server, Reliable)
	void Server_ResetFuse();
};
