#pragma once

#include "Engine/DataTable.h"
#include "GameplayTagContainer.h"
#include "MVVMViewModelBase.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "UObject/SoftObjectPtr.h"
#include "QPErrorHandlingSubsystem.generated.h"

class UQPPopupWidgetContent;
struct FGameplayEvent;

/** Defines how errors with these tags are shown to players. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FErrorDescriptor : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FGameplayTagContainer ErrorTags;
	/** If empty, the default popup is used. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftClassPtr<UQPPopupWidgetContent> PopupClass;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FName ErrorCode;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText ErrorDescription;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool bShowPopup = false;
};

/** View model of the popup that shows an error. The popup's widget finds it under the name "ErrorDescriptor". */
UCLASS()
class VARNHOLT_API UQPErrorDescriptor : public UMVVMViewModelBase
{
	GENERATED_BODY()
public:
	void Init(FName errorCode, const FText& errorDescription, const FString& errorDetails);

	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FName ErrorCode;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FText ErrorDescription;
	/** Text from the code that reported the error. */
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FString ErrorDetails;
};

/**
 * Shows errors of the online services to players. Errors are gameplay events whose tag begins with "Online.Error". A data table
 * (`UQPUISettings`) defines how each is shown.
 */
UCLASS()
class VARNHOLT_API UQPErrorHandlingSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()
public:
	void Initialize(FSubsystemCollectionBase& collection) override;

private:
	void HandleGameplayEvent(const FGameplayEvent& event);
};
