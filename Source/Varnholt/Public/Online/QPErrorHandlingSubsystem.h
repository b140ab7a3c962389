#pragma once

#include "Engine/DataTable.h"
#include "GameplayTagContainer.h"
#include "MVVMViewModelBase.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "UObject/SoftObjectPtr.h"
#include "QPErrorHandlingSubsystem.generated.h"

class UQPPopupWidgetContent;
struct FGameplayEvent;

/** How errors with these tags are told to players. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FErrorDescriptor : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FGameplayTagContainer ErrorTags;
	/** None: the usual one. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftClassPtr<UQPPopupWidgetContent> PopupClass;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FName ErrorCode;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText ErrorDescription;
	/** Off: players need not know. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool bShowPopup = false;
};

/** One error, for the popup that tells it: its view model "ErrorDescriptor". */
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
	/** From whoever reported it. */
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FString ErrorDetails;
};

/**
 * Tells players of errors of the online services: whoever has one reports a gameplay event below "Online.Error", and a table of the
 * content (`UQPUISettings`) says how it is shown.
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
