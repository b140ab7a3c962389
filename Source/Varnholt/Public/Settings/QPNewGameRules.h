#pragma once

#include "Settings/QPAdvancedGameSettings.h"
#include "QPNewGameRules.generated.h"

/**
 * The rules of a game that does not exist yet, for whoever starts it from within another one, e.g. an administrator. Nothing that is
 * chosen here concerns the running world. FCreateNewGameParameters takes them along.
 */
UCLASS()
class VARNHOLT_API UQPNewGameRules : public UObject, public IQPAdvancedGameSettingsInterface
{
	GENERATED_BODY()
public:
	/** All of them at their defaults. */
	static UQPNewGameRules* Create(UObject* outer);

	IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const override { return nullptr; }
	void GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const override;
	UQPUserSettingApplyType* FindUserSetting(const FString& id) const override { return mUserSettings.FindRef(id); }

private:
	/** By id, in the order of the menu. */
	UPROPERTY(Transient)
	TMap<FString, TObjectPtr<UQPUserSettingApplyType>> mUserSettings;
};
