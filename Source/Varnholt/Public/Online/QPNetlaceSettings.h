#pragma once

#include "Engine/DataTable.h"
#include "Engine/DeveloperSettings.h"
#include "GameplayTagContainer.h"
#include "UObject/SoftObjectPtr.h"
#include "QPNetlaceSettings.generated.h"

/** One line of information about a session: the widget that shows it, and the attribute that the session must have. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FReadOnlySessionInfoRowDesc : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UObject> WidgetClass;
	/** Attribute that a session needs for this line to be shown. If empty, the line is shown for all sessions. */
	UPROPERTY(EditAnywhere)
	FGameplayTag SessionAttribute;
};

/** One line of the summary that is shown before a session is created. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FSessionValidationInfoRowDescriptor : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UObject> WidgetClass;
	/** Class derived from UQPSessionCreationSummaryItemModel. Empty if the widget needs no model. */
	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UObject> ModelClass;
};

/** Data tables for the screens about online sessions, and for the statistics of the online services. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPNetlaceSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPNetlaceSettings* Get() { return GetDefault<UQPNetlaceSettings>(); }

	/** Rows are `FReadOnlySessionInfoRowDesc`. Null if no table is set. */
	UDataTable* GetReadOnlySessionInfoRowDescTable() const { return mSessionInformationRowDescTable.LoadSynchronous(); }
	/** Rows are `FSessionValidationInfoRowDescriptor`. Null if no table is set. */
	UDataTable* GetSessionValidationRowDescTable() const { return mSessionValidationRowDescTable.LoadSynchronous(); }
	/** Statistics that are counted for each player. Null if no table is set. */
	UDataTable* GetOnlineStatDataTable() const { return mOnlineStatDataTable.LoadSynchronous(); }
	/** Statistics that are calculated from others. Null if no table is set. */
	UDataTable* GetOnlineAggregatedStatDataTable() const { return mOnlineAggregatedStatDataTable.LoadSynchronous(); }

private:
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UDataTable> mSessionValidationRowDescTable;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UDataTable> mSessionInformationRowDescTable;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UDataTable> mOnlineStatDataTable;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UDataTable> mOnlineAggregatedStatDataTable;
};
