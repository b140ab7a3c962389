#pragma once

#include "Interface/QPOutlineColor.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPBlueprintFunctionLibrary.generated.h"

class UPrimitiveComponent;
class UQPSignificanceManager;
class UWorld;

/** Services of the game for scripts and native code alike, a file for each family. */
UCLASS()
class VARNHOLT_API UQPBlueprintFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	// Significance (QPSignificanceFunctions.cpp).

	/** Null for a world without one. */
	static UQPSignificanceManager* GetSignificanceManager(const UWorld* world);
	/** Tells an object that never moves when players come near and leave. It has IQPSignificanceInterface. */
	UFUNCTION(BlueprintCallable)
	static void AddStaticSignificance(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveStaticSignificance(UObject* worldContext, UObject* object);

	// Outlines (QPOutlineFunctions.cpp).

	UFUNCTION(BlueprintCallable)
	static void ShowOutline(UPrimitiveComponent* comp, EOutlineColor color);
	UFUNCTION(BlueprintCallable)
	static void HideOutline(UPrimitiveComponent* comp);
};
