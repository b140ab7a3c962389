#pragma once

#include "Engine/DataTable.h"
#include "GameplayTagContainer.h"
#include "Interface/QPGenericListModel.h"
#include "UObject/SoftObjectPtr.h"
#include "QPUserProfileListModel.generated.h"

class ULocalUserInfo;

/** One line of a user profile: its widget, and the tags that the user and the platform must have. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FUserProfileRowDesc : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UObject> WidgetClass;
	UPROPERTY(EditAnywhere)
	FGameplayTagContainer RequiredUserTags;
	UPROPERTY(EditAnywhere)
	FGameplayTagContainer RequiredPlatformTraits;
};

/** Rows that are shown for a user profile. They come from a table of `FUserProfileRowDesc`. */
UCLASS()
class VARNHOLT_API UQPUserProfileListModel : public UQPGenericListModel
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetLocalUserInfo(ULocalUserInfo* userInfo);
	UFUNCTION(BlueprintCallable)
	void SetRowDescriptorTable(UDataTable* table);
	/** Has to be called after the gameplay tags of the user or platform have changed. */
	UFUNCTION(BlueprintCallable)
	void RebuildList();

private:
	UPROPERTY(BlueprintReadWrite, FieldNotify, meta = (AllowPrivateAccess))
	TObjectPtr<ULocalUserInfo> mUserInfo;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, meta = (AllowPrivateAccess))
	TObjectPtr<UDataTable> mRowDescTable;
};
