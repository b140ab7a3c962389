#pragma once

#include "BuildGun/QPFactoryClipboardSettings.h"
#include "Player/QPRemoteCallObject.h"
#include "Templates/SubclassOf.h"
#include "QPManufacturerClipboard.generated.h"

class AQPBuildableManufacturer;
class UQPPowerShardDescriptor;
class UQPRecipe;

/** What one manufacturer can pass on to another. */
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
	/** What the shards of the player who pastes them allow, once somebody does. */
	UPROPERTY(BlueprintReadWrite)
	float mReachablePotential = 0;
	UPROPERTY(BlueprintReadWrite)
	float mReachableProductionBoost = 0;
	/** Which shards to take for it. */
	UPROPERTY(BlueprintReadWrite)
	TSubclassOf<UQPPowerShardDescriptor> mOverclockingShardDescriptor;
	UPROPERTY(BlueprintReadWrite)
	TSubclassOf<UQPPowerShardDescriptor> mProductionBoostShardDescriptor;
};

/** Brings a player's copying and pasting to the server. */
UCLASS()
class VARNHOLT_API UQPManufacturerClipboardRCO : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Only whoever has a machine open knows what is set there: the server answers. Within reach of the build gun. */
	UFUNCTION(Server, Reliable)
	void Server_CopySettings(AQPBuildableManufacturer* manufacturer);
	UFUNCTION(Client, Reliable)
	void Client_KeepSettings(AQPBuildableManufacturer* manufacturer, TSubclassOf<UQPRecipe> recipe, float targetPotential,
		float targetProductionBoost, TSubclassOf<UQPPowerShardDescriptor> overclockingShard,
		TSubclassOf<UQPPowerShardDescriptor> productionBoostShard);

	/** Only for the player whose object this is, and only within reach of the build gun. */
	UFUNCTION(Server, Reliable)
	void Server_PasteSettings(AQPBuildableManufacturer* manufacturer, AQPCharacterPlayer* player, TSubclassOf<UQPRecipe> recipe,
		float targetPotential, float targetProductionBoost, TSubclassOf<UQPPowerShardDescriptor> overclockingShard,
		TSubclassOf<UQPPowerShardDescriptor> productionBoostShard);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPManufacturerClipboardRCO = false;
};
