#pragma once

#include "CommonSessionTypes.h"
#include "Interface/QPGenericListModel.h"
#include "QPSessionCreationSummaryModel.generated.h"

/** What one line of the summary shows. Content derives from it. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPSessionCreationSummaryItemModel : public UMVVMViewModelBase
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	void SetSessionCreationSettings(const FCommonSessionCreationSettings& settings);
	virtual void SetSessionCreationSettings_Implementation(const FCommonSessionCreationSettings& settings) {}
};

/** What players see of an online session before they create it: a line for each row of a table (`UQPNetlaceSettings`). */
UCLASS()
class VARNHOLT_API UQPSessionCreationSummaryModel : public UQPGenericListModel
{
	GENERATED_BODY()
public:
	void PostInitProperties() override;

	UFUNCTION(BlueprintCallable)
	void SetSessionCreationSettings(const FCommonSessionCreationSettings& settings);

private:
	void CreateModelFields();

	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FCommonSessionCreationSettings mSessionCreationSettings;
};
