#pragma once

#include "Settings/QPAdvancedGameSettings.h"
#include "QPNewGameRules.generated.h"

/**
 * The rules of a new world that is about to be created. Used when the new world is started from within another running world, for example
 * by an administrator. These rules do not affect the running world. FCreateNewGameParameters passes them on to the new one.
 */
UCLASS()
class VARNHOLT_API UQPNewGameRules : public UObject, public IQPAdvancedGameSettingsInterface
{
	GENERATED_BODY()
public:
	/** Creates an object with all rules at their defaults. */
	static UQPNewGameRules* Create(UObject* outer);

	IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const override { return nullptr; }
	void GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const override;
	UQPUserSettingApplyType* FindUserSetting(const FString& id) const override { return mUserSettings.FindRef(id); }

private:
	/** Options by ID. The menu shows them in the order in which they were added. */
	UPROPERTY(Transient)
	TMap<FString, TObjectPtr<UQPUserSettingApplyType>> mUserSettings;
};
