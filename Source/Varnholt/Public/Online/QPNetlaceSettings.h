#pragma once

#include "Engine/DataTable.h"
#include "Engine/DeveloperSettings.h"
#include "GameplayTagContainer.h"
#include "UObject/SoftObjectPtr.h"
#include "QPNetlaceSettings.generated.h"

/** One line about a session: which widget shows it, and which attribute the session must have for that. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FReadOnlySessionInfoRowDesc : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UObject> WidgetClass;
	/** None: shown for every session. */
	UPROPERTY(EditAnywhere)
	FGameplayTag SessionAttribute;
};

/** One line about a session that is about to begin: its widget, and what the widget shows. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FSessionValidationInfoRowDescriptor : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UObject> WidgetClass;
	/** A UQPSessionCreationSummaryItemModel. None: the widget needs nothing. */
	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UObject> ModelClass;
};

/** What the screens about online sessions show, and what the online services count. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPNetlaceSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPNetlaceSettings* Get() { return GetDefault<UQPNetlaceSettings>(); }

	/** Rows of `FReadOnlySessionInfoRowDesc`. Null without one. */
	UDataTable* GetReadOnlySessionInfoRowDescTable() const { return mSessionInformationRowDescTable.LoadSynchronous(); }
	/** Rows of `FSessionValidationInfoRowDescriptor`. Null without one. */
	UDataTable* GetSessionValidationRowDescTable() const { return mSessionValidationRowDescTable.LoadSynchronous(); }
	/** What they count for each player; null without one. */
	UDataTable* GetOnlineStatDataTable() const { return mOnlineStatDataTable.LoadSynchronous(); }
	/** What follows from it. */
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
