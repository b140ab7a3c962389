#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "QPFactoryClipboardInterface.generated.h"

class UQPFactoryClipboardSettings;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPFactoryClipboardInterface : public UInterface
{
	GENERATED_BODY()
};

/** Building whose settings players can copy to other buildings */
class VARNHOLT_API IQPFactoryClipboardInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	bool CanUseFactoryClipboard();
	virtual bool CanUseFactoryClipboard_Implementation() { return false; }
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UQPFactoryClipboardSettings> GetClipboardSettingsClass();
	virtual TSubclassOf<UQPFactoryClipboardSettings> GetClipboardSettingsClass_Implementation() { return nullptr; }
	/** Buildings with the same mapping class can exchange settings. Null means the class of the building. */
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UObject> GetClipboardMappingClass();
	virtual TSubclassOf<UObject> GetClipboardMappingClass_Implementation() { return nullptr; }
	/** Returns null if there is nothing to copy. */
	UFUNCTION(BlueprintNativeEvent)
	UQPFactoryClipboardSettings* CopySettings();
	virtual UQPFactoryClipboardSettings* CopySettings_Implementation() { return nullptr; }
	UFUNCTION(BlueprintNativeEvent)
	bool PasteSettings(UQPFactoryClipboardSettings* settings);
	virtual bool PasteSettings_Implementation(UQPFactoryClipboardSettings* settings) { return false; }
};
