#include "Settings/QPNewGameRules.h"

#include "Settings/QPOptionsLibrary.h"
#include "UObject/ObjectGlobals.h"

UQPNewGameRules* UQPNewGameRules::Create(UObject* outer)
{
	UQPNewGameRules* const rules = NewObject<UQPNewGameRules>(outer);
	UQPOptionsLibrary::GatherUserSettings(rules, rules->mUserSettings, UQPAdvancedGameSettings::StaticClass());
	return rules;
}

void UQPNewGameRules::GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const
{
	out_userSettings.Empty(mUserSettings.Num());
	for (const TPair<FString, TObjectPtr<UQPUserSettingApplyType>>& setting : mUserSettings)
	{
		out_userSettings.Add(setting.Value);
	}
}
