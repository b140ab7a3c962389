#pragma once

#include "Math/Vector2D.h"
#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "QPSignInterface.generated.h"

class AQPBuildable;
class UQPSignTypeDescriptor;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPSignInterface : public UInterface
{
	GENERATED_BODY()
};

/** A building that players can write on. */
class VARNHOLT_API IQPSignInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	FVector2D GetGridSquareDimensions() const;
	virtual FVector2D GetGridSquareDimensions_Implementation() const { return FVector2D::ZeroVector; }
	/** Width and height of the sign, in cm. */
	UFUNCTION(BlueprintNativeEvent)
	FVector2D GetWorldDimensions() const;
	virtual FVector2D GetWorldDimensions_Implementation() const { return FVector2D::ZeroVector; }
	/** Width and height of the image on the sign, in pixels. */
	UFUNCTION(BlueprintNativeEvent)
	FVector2D GetSignDimensions() const;
	virtual FVector2D GetSignDimensions_Implementation() const { return FVector2D::ZeroVector; }
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UQPSignTypeDescriptor> GetSignTypeDescriptor() const;
	virtual TSubclassOf<UQPSignTypeDescriptor> GetSignTypeDescriptor_Implementation() const { return nullptr; }
	UFUNCTION(BlueprintNativeEvent)
	AQPBuildable* GetBuildable() const;
	virtual AQPBuildable* GetBuildable_Implementation() const { return nullptr; }
};
