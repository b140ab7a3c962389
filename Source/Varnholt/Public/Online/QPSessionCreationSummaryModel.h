#pragma once

#include "CommonSessionTypes.h"
#include "Interface/QPGenericListModel.h"
#include "QPSessionCreationSummaryModel.generated.h"

/** Model of one line in the summary. Blueprint classes in the game's `Content` folder derive from this class. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPSessionCreationSummaryItemModel : public UQPGenericListEntryModel
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	void SetSessionCreationSettings(const FCommonSessionCreationSettings& settings);
	virtual void SetSessionCreationSettings_Implementation(const FCommonSessionCreationSettings& settings) {}
};

/** Summary that players see before they create an online session. A data table from UQPNetlaceSettings defines the lines of the summary. */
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
