#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPBuildableSpawnStrategy.generated.h"

class AQPBuildable;
class UQPItemDescriptor;
class UQPPowerConnectionComponent;
class UQPPowerShardDescriptor;
class UQPRecipe;

/** What a test wants of a building that it spawns without a preview. Asked before the spawn is finished, and after. */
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

/** For machines. */
UCLASS()
class VARNHOLT_API UQPBuildableSpawnStrategy_Factory : public UQPBuildableSpawnStrategy
{
	GENERATED_BODY()
public:
	bool IsCompatibleWith(AQPBuildable* buildable) const override;
	void PostSpawnBuildable(AQPBuildable* buildable) override;

	/** Put in as needed for the speed below. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UQPPowerShardDescriptor> mPotentialPowerShardClass;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mPotentialOverride = 1;
	/** Power without end, as long as the game has a test manager. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mAutoSupplyPower = true;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mPauseProduction = false;

protected:
	/** What the building's power connection is joined to. */
	virtual UQPPowerConnectionComponent* GetAutoSupplyPowerConnection(const AQPBuildable* buildable) const;
};

/** For what burns fuel. Its power goes away without end. */
UCLASS()
class VARNHOLT_API UQPBuildableSpawnStrategy_GeneratorFuel : public UQPBuildableSpawnStrategy_Factory
{
	GENERATED_BODY()
public:
	void PostSpawnBuildable(AQPBuildable* buildable) override;

	/** What it shall always have to burn. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UQPItemDescriptor> mAutoSaturatedFuel;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mAutoSaturateSupplementalResource = true;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mAutoConsumeOutputs = true;

protected:
	UQPPowerConnectionComponent* GetAutoSupplyPowerConnection(const AQPBuildable* buildable) const override;
};

/** For machines that can make several things. */
UCLASS()
class VARNHOLT_API UQPBuildableSpawnStrategy_Manufacturer : public UQPBuildableSpawnStrategy_Factory
{
	GENERATED_BODY()
public:
	void PostSpawnBuildable(AQPBuildable* buildable) override;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UQPRecipe> mRecipe;
	/** It shall always have what the recipe takes, and room for what it makes. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mAutoSaturateInputs = true;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mAutoConsumeOutputs = false;
};
