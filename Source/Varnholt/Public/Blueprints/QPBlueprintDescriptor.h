#pragma once

#include "Interface/PersistentGlobalIconId.h"
#include "Inventory/QPInventoryTypes.h"
#include "Items/QPBuildDescriptor.h"
#include "Math/IntVector.h"
#include "QPBlueprintDescriptor.generated.h"

struct FBlueprintHeader;
struct FBlueprintRecord;

/** Represents one stored blueprint in menus. AQPBlueprintSubsystem has one object for each. */
UCLASS()
class VARNHOLT_API UQPBlueprintDescriptor : public UQPBuildDescriptor
{
	GENERATED_BODY()
public:
	/** Copies name, description, icon and color of the record. The category is not copied, because AQPBlueprintSubsystem stores it. */
	void InitializeData(const FBlueprintRecord& record);
	void InitializeHeaderInfo(const FBlueprintHeader& header);
	/** Applies a player's changes and replicates them. The name cannot change. */
	UFUNCTION(BlueprintCallable)
	void UpdateData(const FBlueprintRecord& record);
	UFUNCTION(BlueprintPure)
	FBlueprintRecord GetDescriptorAsRecord() const;

	UFUNCTION(BlueprintPure)
	FString GetBlueprintNameAsString() const { return mDisplayName.ToString(); }
	UFUNCTION(BlueprintPure)
	void GetBlueprintCost(TArray<FItemAmount>& out_cost) const { out_cost = mCost; }
	const TArray<FItemAmount>& GetCost() const { return mCost; }
	/** Returns the ID of the icon in this world's icon database. */
	UFUNCTION(BlueprintPure)
	int32 GetIconID() const;
	UFUNCTION(BlueprintPure)
	FLinearColor GetColorOnInstance() const { return mColor; }
	/** Size of the blueprint designer building in which the blueprint was made, in cells */
	UFUNCTION(BlueprintPure)
	FIntVector GetDimensionsOnInstance() const { return mDimensions; }
	/** True if the recipes of all buildings in the blueprint are available. */
	UFUNCTION(BlueprintPure)
	bool GetRecipeRequirementsAreMet() const { return mRecipeRequirementsAreMet; }
	void SetRecipeRequirementsAreMet(bool areMet) { mRecipeRequirementsAreMet = areMet; }
	UFUNCTION(BlueprintCallable)
	void SetPriorityOnInstance(float menuPriority) { mMenuPriority = menuPriority; }

protected:
	UTexture2D* Internal_GetSmallIcon() const override;
	UTexture2D* Internal_GetBigIcon() const override { return Internal_GetSmallIcon(); }

private:
	UPROPERTY()
	TArray<FItemAmount> mCost;
	FLinearColor mColor = FLinearColor::Black;
	UPROPERTY()
	FPersistentGlobalIconId mIcon;
	FIntVector mDimensions = FIntVector(0, 0, 0);
	bool mRecipeRequirementsAreMet = false;
};
