#include "Buildables/QPFactoryClipboardInterface.h"
#include "BuildGun/QPFactoryClipboardSettings.h"
#include "Interface/QPGameUI.h"
#include "Player/QPPlayerState.h"
#include "VarnholtLog.h"

/** Returns the class under which settings are stored. Buildings with the same class can exchange settings. */
static UClass* GetMappingClass(UObject* object)
{
	UClass* const named = IQPFactoryClipboardInterface::Execute_GetClipboardMappingClass(object).Get();
	if (!named)
	{
		UE_LOG(LogGame, Verbose,
			TEXT("No clipboard mapping class provided for object of class %s. Using object class as mapping instead"),
			*object->GetClass()->GetName());
	}
	return named ? named : object->GetClass();
}

static bool CanUseClipboard(UObject* object)
{
	const bool canUse = IQPFactoryClipboardInterface::Execute_CanUseFactoryClipboard(object);
	UE_CLOG(!canUse, LogGame, Verbose, TEXT("%s can't use factory clipboard"), *object->GetClass()->GetName());
	return canUse;
}

void AQPPlayerState::CopyFactoryClipboard(UObject* object)
{
	if (!IsValid(object) || !object->Implements<UQPFactoryClipboardInterface>() || !CanUseClipboard(object))
	{
		return;
	}
	// Removes the old settings first. If copying fails, the player must not paste them by mistake.
	mFactoryClipboard.Remove(GetMappingClass(object));
	if (UQPFactoryClipboardSettings* const settings = IQPFactoryClipboardInterface::Execute_CopySettings(object))
	{
		KeepCopiedSettings(object, settings);
	}
	else
	{
		UE_LOG(LogGame, Verbose, TEXT("Couldn't copy to factory clipboard from %s"), *object->GetClass()->GetName());
	}
}

void AQPPlayerState::KeepCopiedSettings(UObject* object, UQPFactoryClipboardSettings* settings)
{
	UClass* const mapping = GetMappingClass(object);
	mFactoryClipboard.Add(mapping, settings);
	UE_LOG(LogGame, Verbose, TEXT("Factory Clipboard (%s) copied with mapping %s"), *settings->GetClass()->GetName(),
		*mapping->GetName());
	if (UQPGameUI* const gameUI = GetGameUI())
	{
		gameUI->Native_OnFactoryClipboardCopied(object, settings);
	}
}

void AQPPlayerState::PasteFactoryClipboard(UObject* object)
{
	if (!IsValid(object) || !object->Implements<UQPFactoryClipboardInterface>())
	{
		return;
	}
	UE_LOG(LogGame, Verbose, TEXT("AQPGameState::PasteFactoryClipboard %s"), *object->GetName());
	if (!CanUseClipboard(object))
	{
		return;
	}
	UClass* const mapping = GetMappingClass(object);
	const TObjectPtr<UQPFactoryClipboardSettings>* const stored = mFactoryClipboard.Find(mapping);
	if (!stored || !*stored)
	{
		UE_LOG(LogGame, Verbose, TEXT("No clipboard entry found for object %s with mapping %s."), *object->GetClass()->GetName(),
			*mapping->GetName());
		if (UQPGameUI* const gameUI = GetGameUI())
		{
			gameUI->ShowTextNotification(FText::FromStringTable(TEXT("Messages_UI"), TEXT("Clipboard/NothingCopied")));
		}
		return;
	}
	// The building gets a copy of the settings, because it may change them.
	UQPFactoryClipboardSettings* const settings = DuplicateObject<UQPFactoryClipboardSettings>(*stored, GetTransientPackage());
	if (!IQPFactoryClipboardInterface::Execute_PasteSettings(object, settings))
	{
		UE_LOG(LogGame, Verbose, TEXT("Factory Clipboard failed to paste (%s) with mapping %s"), *settings->GetClass()->GetName(),
			*mapping->GetName());
		return;
	}
	UE_LOG(LogGame, Verbose, TEXT("Factory Clipboard (%s) pasted with mapping %s"), *settings->GetClass()->GetName(),
		*mapping->GetName());
	if (UQPGameUI* const gameUI = GetGameUI())
	{
		gameUI->Native_OnFactoryClipboardPasted(object, settings);
	}
}
