#include "Player/QPInputLibrary.h"

#include "AssetRegistry/IAssetRegistry.h"
#include "Blueprint/UserWidget.h"
#include "Components/InputComponent.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "EnhancedInputSubsystems.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameMode.h"
#include "Player/QPInputMappingContext.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerInput.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPInputSettings.h"
#include "VarnholtLog.h"

static UQPPlayerInput* FindInput(const APlayerController* player)
{
	UQPPlayerInput* const input = player ? Cast<UQPPlayerInput>(player->PlayerInput) : nullptr;
	return IsValid(input) ? input : nullptr;
}

static UEnhancedInputLocalPlayerSubsystem* FindActions(const APlayerController* player)
{
	return player ? ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(player->GetLocalPlayer()) : nullptr;
}

static FModifyContextOptions AtOnce()
{
	FModifyContextOptions options;
	options.bIgnoreAllPressedKeysUntilRelease = true;
	options.bForceImmediately = true;
	return options;
}

/** Applies a changed key binding. Returns false, without applying it, if the game does not support one of the modifier keys. */
static bool ApplyNewKey(AQPPlayerController& player, const FQPCustomInputActionMapping& mapping)
{
	UEnhancedInputLocalPlayerSubsystem* const actions = FindActions(&player);
	const UInputMappingContext* const chords = player.GetMappingContextChords();
	if (!actions || !chords)
	{
		return true;
	}
	TArray<TWeakObjectPtr<UInputAction>> modifiers;
	for (const FKey& key : mapping.ModifierKeys)
	{
		const UInputAction* const action = UQPInputLibrary::FindChordAction(*chords, key);
		if (!action)
		{
			return false;
		}
		modifiers.Add(const_cast<UInputAction*>(action));
	}
	actions->ZRT_AddPlayerMappedChordedActions(mapping.ActionName, modifiers);
	actions->AddPlayerMappedKeyInSlot(mapping.ActionName, mapping.PrimaryKey, 0, AtOnce());
	return true;
}

void UQPInputLibrary::RebindEnhancedKeyMapping(
	APlayerController* playerController, FName inActionName, FKey primaryKey, const TArray<FKey>& modifierKeys)
{
	if (inActionName.IsNone() || !playerController)
	{
		return;
	}
	UQPPlayerInput* const input = FindInput(playerController);
	if (input && primaryKey.IsValid())
	{
		TArray<FEnhancedActionKeyMapping> inTheWay;
		TArray<FEnhancedActionKeyMapping> elsewhere;
		input->GetOverlappingEnhancedKeyMappings(inActionName, primaryKey, modifierKeys, inTheWay, elsewhere);
		for (const FEnhancedActionKeyMapping& mapping : inTheWay)
		{
			if (mapping.IsPlayerMappable())
			{
				RebindEnhancedKeyMapping(playerController, mapping.GetMappingName(), FKey(), {});
			}
		}
	}
	const FQPCustomInputActionMapping mapping{inActionName, primaryKey, modifierKeys};
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		settings->AddPlayerMappedKey(mapping);
		settings->SaveSettings();
	}
	AQPPlayerController* const player = Cast<AQPPlayerController>(playerController);
	const UWorld* const world = playerController->GetWorld();
	const AQPGameMode* const gameMode = world ? world->GetAuthGameMode<AQPGameMode>() : nullptr;
	const bool isInMainMenu = gameMode && gameMode->IsMainMenuGameMode();
	if (player && (isInMainMenu || ApplyNewKey(*player, mapping)))
	{
		player->mOnInputActionRemapped.Broadcast(inActionName);
	}
}

void UQPInputLibrary::ResetAllEnhancedKeyBindings(APlayerController* playerController)
{
	TArray<FQPCustomInputActionMapping> removed;
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		removed = settings->GetPlayerMappedKeys();
		settings->RemoveAllPlayerMappedKeys();
		settings->SaveSettings();
	}
	if (UEnhancedInputLocalPlayerSubsystem* const actions = FindActions(playerController))
	{
		actions->ZRT_RemoveAllPlayerMappedChordedActions();
		actions->RemoveAllPlayerMappedKeys(AtOnce());
	}
	if (AQPPlayerController* const player = Cast<AQPPlayerController>(playerController))
	{
		for (const FQPCustomInputActionMapping& mapping : removed)
		{
			player->mOnInputActionRemapped.Broadcast(mapping.ActionName);
		}
	}
}

bool UQPInputLibrary::GetCurrentMappingForAction(
	APlayerController* playerController, FName inActionName, FKey& out_primaryKey, TArray<FKey>& out_modifierKeys)
{
	UQPPlayerInput* const input = FindInput(playerController);
	return input && input->GetCurrentMappingForAction(inActionName, out_primaryKey, out_modifierKeys);
}

bool UQPInputLibrary::GetOverlappingEnhancedKeyMappings(APlayerController* playerController, FName inActionName, FKey primaryKey,
	const TArray<FKey>& modifierKeys, TArray<FEnhancedActionKeyMapping>& out_HardConflicts,
	TArray<FEnhancedActionKeyMapping>& out_SoftConflicts)
{
	UQPPlayerInput* const input = inActionName.IsNone() ? nullptr : FindInput(playerController);
	return input &&
		   input->GetOverlappingEnhancedKeyMappings(inActionName, primaryKey, modifierKeys, out_HardConflicts, out_SoftConflicts);
}

FText UQPInputLibrary::GetAbbreviatedKeyName(FKey key)
{
	const struct
	{
		const FKey& Key;
		const TCHAR* Name;
	} shortNames[] = {
		{EKeys::LeftMouseButton, TEXT("Keyname/LeftMouseButtonShort")},
		{EKeys::RightMouseButton, TEXT("Keyname/RightMouseButtonShort")},
		{EKeys::MiddleMouseButton, TEXT("Keyname/MiddleMouseButtonShort")},
		{EKeys::MouseScrollUp, TEXT("Keyname/ScrollUp")},
		{EKeys::MouseScrollDown, TEXT("Keyname/ScrollDown")},
		{EKeys::ThumbMouseButton, TEXT("Keyname/MouseThumbButtonBack")},
		{EKeys::ThumbMouseButton2, TEXT("Keyname/MouseThumbButtonForward")},
	};
	for (const auto& entry : shortNames)
	{
		if (entry.Key == key)
		{
			return FText::FromStringTable(TEXT("OptionsInputs_Data"), entry.Name);
		}
	}
	return key.GetDisplayName();
}

/** Returns a text like "Dismantle (no key)" for an action whose key was assigned to another action. */
static FString TellMissingKey(UQPPlayerInput& input, FName actionName)
{
	TArray<UInputMappingContext*> contexts;
	input.FindAllMappedContextsForInputAction(input.FindActionByMappableActionName(actionName), contexts);
	FText name;
	for (const UInputMappingContext* const context : contexts)
	{
		const FEnhancedActionKeyMapping* const mapping =
			context->GetMappings().FindByPredicate([actionName](const FEnhancedActionKeyMapping& each)
				{ return each.IsPlayerMappable() && each.GetMappingName() == actionName; });
		name = mapping ? mapping->PlayerMappableKeySettings->DisplayName : name;
	}
	return FText::Format(FText::FromStringTable(TEXT("OptionsInputs_Data"), TEXT("Keyname/Missing/Pattern")), name).ToString();
}

/** Returns the names of the action's keys on the device in use. Unset if there is no action of that name. */
static TOptional<FString> FindKeyText(UQPPlayerInput& input, FName actionName, bool abbreviate)
{
	const bool hasGamepad = UQPBlueprintFunctionLibrary::IsUsingController(&input);
	FKey key;
	TArray<FKey> keys;
	if (!input.GetCurrentMappingForAction(actionName, key, keys))
	{
		// The action has no key that players can change. It may have a fixed key, like the pause key.
		key = UQPInputLibrary::GetKeyMappingForAction(input.GetTypedOuter<APlayerController>(), actionName, hasGamepad).Key;
		if (!key.IsValid())
		{
			return {};
		}
	}
	keys.Add(key);
	const FKey button = hasGamepad && !key.IsGamepadKey() ? input.FindGamepadKey(actionName) : FKey();
	if (button.IsValid())
	{
		keys = {button};
	}
	else if (!key.IsValid())
	{
		return TellMissingKey(input, actionName);
	}
	return FString::JoinBy(keys, TEXT(" + "),
		[abbreviate](const FKey& each)
		{ return (abbreviate ? UQPInputLibrary::GetAbbreviatedKeyName(each) : each.GetDisplayName()).ToString(); });
}

FText UQPInputLibrary::GetInputActionNameAsText(APlayerController* playerController, FName inActionName, bool abbreviateKeyNames)
{
	if (!IsValid(playerController))
	{
		UE_LOG(LogInput, Warning, TEXT("UQPInputLibrary::GetInputActionNameAsText: Invalid PlayerController."));
		return FText();
	}
	UQPPlayerInput* const input = FindInput(playerController);
	return input ? FText::FromString(FindKeyText(*input, inActionName, abbreviateKeyNames).Get(TEXT("UNKNOWN KEY()"))) : FText();
}

FText UQPInputLibrary::FormatStringWithInputActionNames(
	APlayerController* playerController, FText textToFormat, bool abbreviateKeyNames)
{
	if (!playerController)
	{
		UE_LOG(LogInput, Warning, TEXT("UQPInputLibrary::FormatStringWithInputActionNames: Invalid PlayerController."));
		return textToFormat;
	}
	UQPPlayerInput* const input = FindInput(playerController);
	const FString text = textToFormat.ToString();
	FString formatted;
	int32 done = 0;
	for (int32 index = 0; index < text.Len(); ++index)
	{
		if (text[index] == '}')
		{
			// A closing brace without an opening one. The rest of the text stays unchanged.
			break;
		}
		const int32 end =
			text[index] == '{' ? text.Find(TEXT("}"), ESearchCase::CaseSensitive, ESearchDir::FromStart, index) : -1;
		if (end > index)
		{
			const FString name = text.Mid(index + 1, end - index - 1);
			formatted += text.Mid(done, index - done);
			if (input)
			{
				formatted +=
					FindKeyText(*input, FName(*name), abbreviateKeyNames).Get(FString::Printf(TEXT("UNKNOWN KEY(%s)"), *name));
			}
			index = end;
			done = end + 1;
		}
	}
	return FText::FromString(formatted + text.Mid(done));
}

FInputActionKeyMapping UQPInputLibrary::GetKeyMappingForAction(
	APlayerController* playerController, FName inAction, bool getGamepadKey)
{
	if (playerController && playerController->PlayerInput)
	{
		for (const FInputActionKeyMapping& mapping : playerController->PlayerInput->GetKeysForAction(inAction))
		{
			if (mapping.Key.IsGamepadKey() == getGamepadKey)
			{
				return mapping;
			}
		}
	}
	UE_LOG(LogInput, Log, TEXT("No action mapping for action %s was found"), *inAction.ToString());
	return FInputActionKeyMapping();
}

TSoftObjectPtr<UInputAction> UQPInputLibrary::FindInputActionByMappingName(APlayerController* playerController, FName mappingName)
{
	if (!IsValid(playerController))
	{
		UE_LOG(LogGame, Error, TEXT("UQPInputLibrary::FindInputActionByMappingName - Needs valid player controller."));
		return nullptr;
	}
	UQPPlayerInput* const input = FindInput(playerController);
	if (!input)
	{
		return nullptr;
	}
	if (UInputAction* const action = input->FindActionByMappableActionName(mappingName))
	{
		return action;
	}
	const TArray<FEnhancedActionKeyMapping> applied = input->GetEnhancedActionMappings();
	const FEnhancedActionKeyMapping* const mapping =
		applied.FindByPredicate([mappingName](const FEnhancedActionKeyMapping& candidate)
			{ return candidate.IsPlayerMappable() && candidate.GetMappingName() == mappingName; });
	return mapping ? const_cast<UInputAction*>(mapping->Action.Get()) : nullptr;
}

TSoftObjectPtr<UInputAction> UQPInputLibrary::FindInputActionByTag(FGameplayTag tag)
{
	return UQPInputSettings::Get()->GetInputActionForTag(tag);
}

template <typename Visit>
static void ForEachContext(Visit&& visit)
{
	TArray<FAssetData> assets;
	IAssetRegistry::GetChecked().GetAssetsByClass(UQPInputMappingContext::StaticClass()->GetClassPathName(), assets, true);
	for (const FAssetData& asset : assets)
	{
		if (UQPInputMappingContext* const context =
				asset.IsRedirector() ? nullptr : Cast<UQPInputMappingContext>(asset.GetAsset()))
		{
			visit(context);
		}
	}
}

void UQPInputLibrary::FindAllChildMappingContexts(
	TMultiMap<TSoftObjectPtr<UQPInputMappingContext>, TSoftObjectPtr<UQPInputMappingContext>>& out_children)
{
	ForEachContext(
		[&out_children](UQPInputMappingContext* context)
		{
			if (context->mParentContext.LoadSynchronous())
			{
				out_children.Add(context->mParentContext, context);
			}
		});
}

void UQPInputLibrary::GetPlayerRebindableMappingContexts(TArray<UQPInputMappingContext*>& out_MappingContexts)
{
	ForEachContext(
		[&out_MappingContexts](UQPInputMappingContext* context)
		{
			if (context->GetMappings().ContainsByPredicate(
					[](const FEnhancedActionKeyMapping& mapping) { return mapping.IsPlayerMappable(); }))
			{
				out_MappingContexts.AddUnique(context);
			}
		});
	out_MappingContexts.StableSort(
		[](const UQPInputMappingContext& a, const UQPInputMappingContext& b) { return a.mMenuPriority < b.mMenuPriority; });
}

const UInputAction* UQPInputLibrary::FindChordAction(const UInputMappingContext& chords, const FKey& key)
{
	const FEnhancedActionKeyMapping* const mapping =
		chords.GetMappings().FindByPredicate([&key](const FEnhancedActionKeyMapping& candidate) { return candidate.Key == key; });
	return mapping ? mapping->Action.Get() : nullptr;
}

bool UQPInputLibrary::GetKeyTextureBinding(FKey key, FQPKeyTextureBinding& out_Binding)
{
	return UQPInputSettings::Get()->GetKeyTextureBinding(key, out_Binding);
}

UTexture2D* UQPInputLibrary::GetTextureFromKey(FKey key)
{
	FQPKeyTextureBinding binding;
	GetKeyTextureBinding(key, binding);
	return binding.TexturePrimary;
}

UTexture2D* UQPInputLibrary::GetTextureFromTag(FGameplayTag tag)
{
	FQPTagTextureBinding binding;
	UQPInputSettings::Get()->GetTagTextureBinding(tag, binding);
	return binding.TexturePrimary;
}

bool UQPInputLibrary::GetTexturePaddingFromKey(FKey key, FMargin& out_Padding)
{
	FQPKeyTextureBinding binding;
	const bool isKnown = GetKeyTextureBinding(key, binding);
	out_Padding = isKnown ? binding.InternalPaddingPrimary : out_Padding;
	return isKnown;
}

FMargin UQPInputLibrary::GetReferenceKeyTexturePadding()
{
	FMargin padding;
	GetTexturePaddingFromKey(EKeys::Gamepad_FaceButton_Bottom, padding);
	return padding;
}

FMargin UQPInputLibrary::GetKeyVariantTexturePadding()
{
	return UQPInputSettings::Get()->GetVariantTexturePadding();
}

void UQPInputLibrary::ClearBindingsForWidget(UUserWidget* widget)
{
	const APlayerController* const player = widget ? widget->GetOwningPlayer() : nullptr;
	if (player && player->InputComponent)
	{
		player->InputComponent->ClearBindingsForObject(widget);
	}
}
