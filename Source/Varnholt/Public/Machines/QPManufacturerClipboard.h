#pragma once

#include "BuildGun/QPFactoryClipboardSettings.h"
#include "Player/QPRemoteCallObject.h"
#include "Templates/SubclassOf.h"
#include "QPManufacturerClipboard.generated.h"

class AQPBuildableManufacturer;
class UQPPowerShardDescriptor;
class UQPRecipe;

/** Settings that can be copied from one manufacturer to another. */
UCLASS()
class VARNHOLT_API UQPManufacturerClipboardSettings : public UQPFactoryClipboardSettings
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite)
	TSubclassOf<UQPRecipe> mRecipe;
	UPROPERTY(BlueprintReadWrite)
	float mTargetPotential = 0;
	UPROPERTY(BlueprintReadWrite)
	float mTargetProductionBoost = 0;
	/** Highest potential (clock speed) for which the player has enough power shards. Set when the player pastes the settings. */
	UPROPERTY(BlueprintReadWrite)
	float mReachablePotential = 0;
	/** Highest production boost for which the player has enough power shards. Set when the player pastes the settings. */
	UPROPERTY(BlueprintReadWrite)
	float mReachableProductionBoost = 0;
	/** Classes of the power shards to insert. */
	UPROPERTY(BlueprintReadWrite)
	TSubclassOf<UQPPowerShardDescriptor> mOverclockingShardDescriptor;
	UPROPERTY(BlueprintReadWrite)
	TSubclassOf<UQPPowerShardDescriptor> mProductionBoostShardDescriptor;
};

/** Sends a request to the server when a player copies or pastes the settings of a machine. */
UCLASS()
class VARNHOLT_API UQPManufacturerClipboardRCO : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Asks the server for the machine's settings, which clients only have while the machine's window is open. */
	UFUNCTION(Server, Reliable)
	void Server_CopySettings(AQPBuildableManufacturer* manufacturer);
	UFUNCTION(Client, Reliable)
	void Client_KeepSettings(AQPBuildableManufacturer* manufacturer, TSubclassOf<UQPRecipe> recipe, float targetPotential,
		float targetProductionBoost, TSubclassOf<UQPPowerShardDescriptor> overclockingShard,
		TSubclassOf<UQPPowerShardDescriptor> productionBoostShard);

	/** Applies copied settings to a machine in reach of the build gun. `player` has to be the sender's character. */
	UFUNCTION(Server, Reliable)
	void Server_PasteSettings(AQPBuildableManufacturer* manufacturer, AQPCharacterPlayer* player, TSubclassOf<UQPRecipe> recipe,
		float targetPotential, float targetProductionBoost, TSubclassOf<UQPPowerShardDescriptor> overclockingShard,
		TSubclassOf<UQPPowerShardDescriptor> productionBoostShard);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPManufacturerClipboardRCO = false;
};
