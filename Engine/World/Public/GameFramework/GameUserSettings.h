#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "GameUserSettings.generated.h"

/** What the person at this machine has chosen. One object for the process, of the class that configuration names. */
UCLASS(Config = GameUserSettings)
class ENGINE_API UGameUserSettings : public UObject
{
	GENERATED_BODY()

public:
	virtual void LoadSettings(bool forceReload = false) {}
	virtual void SaveSettings() {}
};
