#pragma once

#include "Framework/QPSubsystem.h"
#include "Templates/SubclassOf.h"
#include "QPBlueprintSubsystem.generated.h"

class AQPBuildable;
class AQPBuildableBlueprintDesigner;

/** Keeps the blueprints that players drew, and builds them. Knows the rooms in which they are drawn. */
UCLASS()
class VARNHOLT_API AQPBlueprintSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPBlueprintSubsystem* Get(const UWorld* world);

	void AddBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mBlueprintDesigners.AddUnique(designer); }
	void RemoveBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mBlueprintDesigners.Remove(designer); }
	/** The one that contains the place, or null. */
	AQPBuildableBlueprintDesigner* IsLocationInsideABlueprintDesigner(const FVector& location) const;
	/** Whether a building of that class may stand in one. */
	bool IsAllowedInBlueprintDesigner(const UClass* buildClass) const;

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AQPBuildable>> mBlacklistedDesignerBuildables;

private:
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableBlueprintDesigner>> mBlueprintDesigners;
};
