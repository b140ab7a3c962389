#pragma once

#include "Interface/PersistentGlobalIconId.h"
#include "Inventory/QPInventoryTypes.h"
#include "Items/QPBuildDescriptor.h"
#include "Math/IntVector.h"
#include "QPBlueprintDescriptor.generated.h"

struct FBlueprintHeader;
struct FBlueprintRecord;

/** Stands for one stored blueprint in menus. AQPBlueprintSubsystem has an object for each. */
UCLASS()
class VARNHOLT_API UQPBlueprintDescriptor : public UQPBuildDescriptor
{
	GENERATED_BODY()
public:
	/** Takes over how it looks; where it is listed is the subsystem's business. */
	void InitializeData(const FBlueprintRecord& record);
	void InitializeHeaderInfo(const FBlueprintHeader& header);
	/** The player has changed it: everybody hears of it. The name stays. */
	UFUNCTION(BlueprintCallable)
	void UpdateData(const FBlueprintRecord& record);
	UFUNCTION(BlueprintPure)
	FBlueprintRecord GetDescriptorAsRecord() const;

	UFUNCTION(BlueprintPure)
	FString GetBlueprintNameAsString() const { return mDisplayName.ToString(); }
	UFUNCTION(BlueprintPure)
	void GetBlueprintCost(TArray<FItemAmount>& out_cost) const { out_cost = mCost; }
	const TArray<FItemAmount>& GetCost() const { return mCost; }
	/** The number that this world has for it. */
	UFUNCTION(BlueprintPure)
	int32 GetIconID() const;
	UFUNCTION(BlueprintPure)
	FLinearColor GetColorOnInstance() const { return mColor; }
	/** Of the room in which it was drawn, in cells. */
	UFUNCTION(BlueprintPure)
	FIntVector GetDimensionsOnInstance() const { return mDimensions; }
	/** Whether the players know how to build all that is in it. */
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
