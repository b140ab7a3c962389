#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPBuildableSpawnStrategy.generated.h"

class AQPBuildable;
class UQPItemDescriptor;
class UQPPowerConnectionComponent;
class UQPPowerShardDescriptor;
class UQPRecipe;

/**
 * Options for a building that a test spawns without a preview. The functions of this class are called before and after the building has
 * finished spawning.
 */
UCLASS(EditInlineNew, DefaultToInstanced, Blueprintable)
class VARNHOLT_API UQPBuildableSpawnStrategy : public UObject
{
	GENERATED_BODY()
public:
	virtual bool IsCompatibleWith(AQPBuildable* buildable) const { return K2_IsCompatibleWith(buildable); }
	virtual void PreSpawnBuildable(AQPBuildable* buildable);
	virtual void PostSpawnBuildable(AQPBuildable* buildable) { K2_PostSpawnBuildable(buildable); }

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UQPRecipe> mBuiltWithRecipe;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mPlayBuildEffect = false;

protected:
	UFUNCTION(BlueprintNativeEvent)
	bool K2_IsCompatibleWith(AQPBuildable* buildable) const;
	virtual bool K2_IsCompatibleWith_Implementation(AQPBuildable* buildable) const { return true; }
	UFUNCTION(BlueprintImplementableEvent)
	void K2_PreSpawnBuildable(AQPBuildable* buildable);
	UFUNCTION(BlueprintImplementableEvent)
	void K2_PostSpawnBuildable(AQPBuildable* buildable);
};

/** Options for spawning machines */
UCLASS()
class VARNHOLT_API UQPBuildableSpawnStrategy_Factory : public UQPBuildableSpawnStrategy
{
	GENERATED_BODY()
public:
	bool IsCompatibleWith(AQPBuildable* buildable) const override;
	void PostSpawnBuildable(AQPBuildable* buildable) override;

	/** Class of the power shards that are inserted. The number of shards is calculated from mPotentialOverride. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UQPPowerShardDescriptor> mPotentialPowerShardClass;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mPotentialOverride = 1;
	/** True if the building gets unlimited power. Only works on servers that were started with the option QPEnableTestManager. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mAutoSupplyPower = true;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mPauseProduction = false;

protected:
	/** Returns the test manager's power connection, to which PostSpawnBuildable connects the building. Null if there is no test manager. */
	virtual UQPPowerConnectionComponent* GetAutoSupplyPowerConnection(const AQPBuildable* buildable) const;
};

/** Spawn options for fuel generators in tests. The generator is connected to a consumer that takes any amount of power. */
UCLASS()
class VARNHOLT_API UQPBuildableSpawnStrategy_GeneratorFuel : public UQPBuildableSpawnStrategy_Factory
{
	GENERATED_BODY()
public:
	void PostSpawnBuildable(AQPBuildable* buildable) override;

	/** Fuel that is always refilled */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UQPItemDescriptor> mAutoSaturatedFuel;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mAutoSaturateSupplementalResource = true;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mAutoConsumeOutputs = true;

protected:
	UQPPowerConnectionComponent* GetAutoSupplyPowerConnection(const AQPBuildable* buildable) const override;
};

/** Spawn options for machines with selectable recipes */
UCLASS()
class VARNHOLT_API UQPBuildableSpawnStrategy_Manufacturer : public UQPBuildableSpawnStrategy_Factory
{
	GENERATED_BODY()
public:
	void PostSpawnBuildable(AQPBuildable* buildable) override;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UQPRecipe> mRecipe;
	/** True if the ingredients of the recipe are refilled all the time. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mAutoSaturateInputs = true;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mAutoConsumeOutputs = false;
};
