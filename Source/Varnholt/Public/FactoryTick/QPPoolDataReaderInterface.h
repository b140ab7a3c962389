#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPPoolDataReaderInterface.generated.h"

class UMaterialInterface;

/** A switch with a value for each level of quality. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPoolBoolScalability
{
	GENERATED_BODY()

	/** Levels beyond the ends count as the nearest one. False without any values. */
	bool GetValueForScalability(int32 level) const;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<bool> Values;
};

/** A number with a value for each level of quality. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPoolFloatScalability
{
	GENERATED_BODY()

	/** Levels beyond the ends count as the nearest one. 0 without any values. */
	float GetValueForScalability(int32 level) const;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<float> Values;
};

/** How a building wants its pooled lights. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPoolLightSettings
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mDefaultDrawRange = 50000.f;
	/** The part of that range in which the light fades. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mFadePercentage = 0.95f;
	/** How far down the ground is looked for. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mMaxTraceDistance = 5000.f;
	/** At an intensity of 0 and of 1. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mMinIntensity = 10.f;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mMaxIntensity = 20.f;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mInnerConeAngle = 45.f;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mOuterConeAngle = 45.f;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mLightFalloff = 1.5f;
	/** Kept for content that has it. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FPoolBoolScalability bUseDistanceFieldShadows;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FPoolBoolScalability mCastShadows;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FPoolBoolScalability mCastDFShadows;
};

/** How a building wants its pooled meshes. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPoolMeshSettings
{
	GENERATED_BODY()

	/** How far down the ground is looked for. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mMaxTraceDistance = 5000.f;
};

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPPoolDataReaderInterface : public UInterface
{
	GENERATED_BODY()
};

/** A building that says what the lights and meshes look like which the pool shows for it. Implemented by content. */
class VARNHOLT_API IQPPoolDataReaderInterface
{
	GENERATED_BODY()
public:
	/** They stand at the place below, not where the decoration template has them. */
	UFUNCTION(BlueprintNativeEvent)
	bool DoesNeedCustomTransform() const;
	virtual bool DoesNeedCustomTransform_Implementation() const { return false; }
	UFUNCTION(BlueprintNativeEvent)
	FTransform GetCustomTransform() const;
	virtual FTransform GetCustomTransform_Implementation() const { return FTransform::Identity; }

	UFUNCTION(BlueprintNativeEvent)
	FLinearColor GetLightColor() const;
	virtual FLinearColor GetLightColor_Implementation() const { return FLinearColor(0.f, 0.f, 0.f, 0.f); }
	/** From 0 to 1. */
	UFUNCTION(BlueprintNativeEvent)
	float GetLightIntensity() const;
	virtual float GetLightIntensity_Implementation() const { return 0.f; }
	UFUNCTION(BlueprintNativeEvent)
	UMaterialInterface* GetLightMaterialFunction() const;
	virtual UMaterialInterface* GetLightMaterialFunction_Implementation() const { return nullptr; }
	UFUNCTION(BlueprintNativeEvent, BlueprintPure)
	FPoolLightSettings GetLightSettings() const;
	virtual FPoolLightSettings GetLightSettings_Implementation() const { return FPoolLightSettings(); }

	UFUNCTION(BlueprintNativeEvent)
	FLinearColor GetMeshColor() const;
	virtual FLinearColor GetMeshColor_Implementation() const { return FLinearColor::White; }
	UFUNCTION(BlueprintNativeEvent)
	FPoolMeshSettings GetMeshSettings() const;
	virtual FPoolMeshSettings GetMeshSettings_Implementation() const { return FPoolMeshSettings(); }
};
