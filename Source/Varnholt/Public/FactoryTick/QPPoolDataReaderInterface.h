#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPPoolDataReaderInterface.generated.h"

class UMaterialInterface;

/** A bool with a separate value for each quality level. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPoolBoolScalability
{
	GENERATED_BODY()

	/** Returns the value for the nearest quality level. Returns false if there are no values. */
	bool GetValueForScalability(int32 level) const;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<bool> Values;
};

/** A number with a separate value for each quality level. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPoolFloatScalability
{
	GENERATED_BODY()

	/** Returns the value for the nearest quality level, or 0 if there are no values. */
	float GetValueForScalability(int32 level) const;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<float> Values;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FPoolLightSettings
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mDefaultDrawRange = 50000.f;
	/** Fraction of the draw range in which the light fades out. With 0.95, only the first 5 % have full brightness. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mFadePercentage = 0.95f;
	/** Maximum distance at which the ground below the light is searched, in cm. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mMaxTraceDistance = 5000.f;
	/** mMinIntensity and mMaxIntensity are the intensities of the light when GetLightIntensity returns 0 and 1. */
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
	/** Has no effect. Kept because existing Blueprint classes set it. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FPoolBoolScalability bUseDistanceFieldShadows;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FPoolBoolScalability mCastShadows;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FPoolBoolScalability mCastDFShadows;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FPoolMeshSettings
{
	GENERATED_BODY()

	/** Maximum distance at which the ground below the mesh is searched, in cm. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mMaxTraceDistance = 5000.f;
};

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPPoolDataReaderInterface : public UInterface
{
	GENERATED_BODY()
};

/** Implemented by Blueprint classes of buildings, to define how the pooled lights and meshes of the building look. */
class VARNHOLT_API IQPPoolDataReaderInterface
{
	GENERATED_BODY()
public:
	/** Returns true to use GetCustomTransform instead of the transform in the decoration template. */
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
