#pragma once

#include "Engine/DataTable.h"
#include "GameplayTagContainer.h"
#include "Interface/QPGenericListModel.h"
#include "UObject/SoftObjectPtr.h"
#include "QPUserProfileListModel.generated.h"

class ULocalUserInfo;

/** One line about a user: its widget, and what user and platform must be able to do for it. */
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

/** The lines of a user's profile, from a table of `FUserProfileRowDesc`. */
UCLASS()
class VARNHOLT_API UQPUserProfileListModel : public UQPGenericListModel
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetLocalUserInfo(ULocalUserInfo* userInfo);
	UFUNCTION(BlueprintCallable)
	void SetRowDescriptorTable(UDataTable* table);
	/** For whoever knows that user or platform can do something else now. */
	UFUNCTION(BlueprintCallable)
	void RebuildList();

private:
	UPROPERTY(BlueprintReadWrite, FieldNotify, meta = (AllowPrivateAccess))
	TObjectPtr<ULocalUserInfo> mUserInfo;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, meta = (AllowPrivateAccess))
	TObjectPtr<UDataTable> mRowDescTable;
};
