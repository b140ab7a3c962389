#include "AssetRegistry/IAssetRegistry.h"
#include "GameFramework/PlayerController.h"
#include "InputModifiers.h"
#include "Player/QPPlayerInput.h"
#include "Settings/QPGameUserSettings.h"

// Keys of actions. The input contexts of the game content are read once, at the first call. The player's own bindings are read each time.

const FEnhancedActionKeyMapping& FQPCachedActionMapping::FindMappingForActionName(FName name) const
{
	const FEnhancedActionKeyMapping* const named = MappingsByPlayerMappableName.Find(name);
	return named ? *named : DefaultKeyMapping;
}

void UQPPlayerInput::TryCacheDefaultKeyMappings()
{
	if (!mDefaultKeyMappings.IsEmpty())
	{
		return;
	}
	TArray<FAssetData> assets;
	IAssetRegistry::GetChecked().GetAssetsByClass(UInputMappingContext::StaticClass()->GetClassPathName(), assets, true);
	for (const FAssetData& asset : assets)
	{
		UInputMappingContext* const context =
			asset.IsValid() && !asset.IsRedirector() ? Cast<UInputMappingContext>(asset.GetAsset()) : nullptr;
		if (context)
		{
			GatherKeyMappingsFromInputContext(context);
		}
	}
}

void UQPPlayerInput::GatherKeyMappingsFromInputContext(UInputMappingContext* context)
{
	for (const FEnhancedActionKeyMapping& mapping : context->GetMappings())
	{
		if (!mapping.Action)
		{
			continue;
		}
		FQPCachedActionMapping& cached = mDefaultKeyMappings.FindOrAdd(mapping.Action).Mappings.FindOrAdd(context);
		const FName name = mapping.GetMappingName();
		if (!name.IsNone() && !mapping.Key.IsGamepadKey())
		{
			mInputActionNameLookupMap.Add(name, mapping.Action);
			cached.MappingsByPlayerMappableName.Add(name, mapping);
		}
		cached.DefaultKeyMapping = mapping;
	}
}

bool UQPPlayerInput::FindDefaultKeyMappingForInputAction(const UInputAction* action, FName mappingName,
	const UInputMappingContext* context, bool canFallBack, FEnhancedActionKeyMapping& out_mapping,
	const UInputMappingContext** out_context)
{
	TryCacheDefaultKeyMappings();
	const FQPCachedActionMappingContextMap* const cached = mDefaultKeyMappings.Find(action);
	if (!cached)
	{
		return false;
	}
	const auto answer = [&](const UInputMappingContext* where, const FEnhancedActionKeyMapping& mapping)
	{
		out_mapping = mapping;
		if (out_context)
		{
			*out_context = where;
		}
		return true;
	};
	if (const FQPCachedActionMapping* const there =
			context ? cached->Mappings.Find(const_cast<UInputMappingContext*>(context)) : nullptr)
	{
		return answer(context, there->FindMappingForActionName(mappingName));
	}
	if (!canFallBack || cached->Mappings.IsEmpty())
	{
		return false;
	}
	for (const TPair<TObjectPtr<UInputMappingContext>, FQPCachedActionMapping>& entry : cached->Mappings)
	{
		if (const FEnhancedActionKeyMapping* const named = entry.Value.MappingsByPlayerMappableName.Find(mappingName))
		{
			return answer(entry.Key, *named);
		}
	}
	const auto first = cached->Mappings.CreateConstIterator();
	return answer(first->Key, first->Value.DefaultKeyMapping);
}

bool UQPPlayerInput::GetCurrentMappingForInputAction(const UInputAction* action, FKey& out_key, TArray<FKey>* out_modifierKeys,
	FName mappingName, const UInputMappingContext* context)
{
	FEnhancedActionKeyMapping mapping;
	const UInputMappingContext* foundIn = nullptr;
	if (mAskedActions.Contains(action) ||
		!FindDefaultKeyMappingForInputAction(action, mappingName, context, true, mapping, &foundIn))
	{
		return false;
	}
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	FQPCustomInputActionMapping chosen;
	if (settings && !mapping.GetMappingName().IsNone() && settings->GetPlayerMappedKey(mapping.GetMappingName(), chosen))
	{
		out_key = chosen.PrimaryKey;
		if (out_modifierKeys)
		{
			*out_modifierKeys = chosen.ModifierKeys;
		}
		return true;
	}

	out_key = mapping.Key;
	mAskedActions.Add(action);
	for (const UInputTrigger* const trigger : mapping.Triggers)
	{
		const UInputTriggerChordAction* const chord = Cast<UInputTriggerChordAction>(trigger);
		FKey modifier;
		if (out_modifierKeys && chord && chord->ChordAction &&
			GetCurrentMappingForInputAction(chord->ChordAction, modifier, nullptr, NAME_None, foundIn) &&
			modifier.IsModifierKey())
		{
			out_modifierKeys->Add(modifier);
		}
	}
	mAskedActions.Pop();
	return true;
}

UInputAction* UQPPlayerInput::FindActionByMappableActionName(FName actionName)
{
	TryCacheDefaultKeyMappings();
	return const_cast<UInputAction*>(mInputActionNameLookupMap.FindRef(actionName).Get());
}

bool UQPPlayerInput::GetCurrentMappingForAction(FName actionName, FKey& out_key, TArray<FKey>& out_modifierKeys)
{
	const UInputAction* const action = FindActionByMappableActionName(actionName);
	return action && GetCurrentMappingForInputAction(action, out_key, &out_modifierKeys, actionName);
}

bool UQPPlayerInput::FindAllMappedContextsForInputAction(const UInputAction* action, TArray<UInputMappingContext*>& out_contexts)
{
	TryCacheDefaultKeyMappings();
	const FQPCachedActionMappingContextMap* const cached = mDefaultKeyMappings.Find(action);
	if (!cached)
	{
		return false;
	}
	out_contexts.Empty();
	for (const TPair<TObjectPtr<UInputMappingContext>, FQPCachedActionMapping>& entry : cached->Mappings)
	{
		out_contexts.Add(entry.Key);
	}
	return true;
}

void UQPPlayerInput::FindKeysMappedTo(const FKey& key, const TArray<FKey>& modifierKeys,
	TMap<UInputMappingContext*, TArray<FEnhancedActionKeyMapping>>& out_mappings)
{
	TryCacheDefaultKeyMappings();
	for (const TPair<TObjectPtr<const UInputAction>, FQPCachedActionMappingContextMap>& action : mDefaultKeyMappings)
	{
		for (const TPair<TObjectPtr<UInputMappingContext>, FQPCachedActionMapping>& context : action.Value.Mappings)
		{
			for (const TPair<FName, FEnhancedActionKeyMapping>& mapping : context.Value.MappingsByPlayerMappableName)
			{
				FKey currentKey;
				TArray<FKey> currentModifiers;
				if (GetCurrentMappingForInputAction(action.Key, currentKey, &currentModifiers, mapping.Key, context.Key) &&
					currentKey == key && currentModifiers == modifierKeys)
				{
					out_mappings.FindOrAdd(context.Key).AddUnique(mapping.Value);
				}
			}
		}
	}
}

bool UQPPlayerInput::GetOverlappingEnhancedKeyMappings(const UInputAction* action, const FKey& key,
	const TArray<FKey>& modifierKeys, TArray<FEnhancedActionKeyMapping>& out_hardConflicts,
	TArray<FEnhancedActionKeyMapping>& out_softConflicts, FName mappingName)
{
	const auto isItself = [action, mappingName](const FEnhancedActionKeyMapping& mapping)
	{ return mapping.Action == action && (mappingName.IsNone() || mapping.GetMappingName() == mappingName); };
	TArray<UInputMappingContext*> ownContexts;
	FindAllMappedContextsForInputAction(action, ownContexts);
	TMap<UInputMappingContext*, TArray<FEnhancedActionKeyMapping>> found;
	FindKeysMappedTo(key, modifierKeys, found);
	for (const TPair<UInputMappingContext*, TArray<FEnhancedActionKeyMapping>>& context : found)
	{
		TArray<FEnhancedActionKeyMapping>& conflicts = ownContexts.Contains(context.Key) ? out_hardConflicts : out_softConflicts;
		for (const FEnhancedActionKeyMapping& mapping : context.Value)
		{
			if (!isItself(mapping))
			{
				conflicts.AddUnique(mapping);
			}
		}
	}
	out_hardConflicts.RemoveAll(
		[&out_softConflicts](const FEnhancedActionKeyMapping& mapping) { return out_softConflicts.Contains(mapping); });
	return !found.IsEmpty();
}

bool UQPPlayerInput::GetOverlappingEnhancedKeyMappings(FName actionName, const FKey& key, const TArray<FKey>& modifierKeys,
	TArray<FEnhancedActionKeyMapping>& out_hardConflicts, TArray<FEnhancedActionKeyMapping>& out_softConflicts)
{
	const UInputAction* const action = FindActionByMappableActionName(actionName);
	return action &&
		   GetOverlappingEnhancedKeyMappings(action, key, modifierKeys, out_hardConflicts, out_softConflicts, actionName);
}

FKey UQPPlayerInput::FindGamepadKey(const TArray<FEnhancedActionKeyMapping>& mappings, FName actionName)
{
	const FEnhancedActionKeyMapping* const key = mappings.FindByPredicate(
		[actionName](const FEnhancedActionKeyMapping& each) { return each.GetMappingName() == actionName; });
	const auto isButton = [key](const FEnhancedActionKeyMapping& each)
	{
		bool isSame = each.Action == key->Action && each.Key.IsGamepadKey() && each.Modifiers.Num() == key->Modifiers.Num();
		for (int32 index = 0; isSame && index < each.Modifiers.Num(); ++index)
		{
			const UInputModifier* const modifier = key->Modifiers[index];
			isSame = modifier && each.Modifiers[index] && modifier->IsA(each.Modifiers[index]->GetClass());
		}
		return isSame;
	};
	const FEnhancedActionKeyMapping* const button = key ? mappings.FindByPredicate(isButton) : nullptr;
	return button ? button->Key : FKey();
}

FKey UQPPlayerInput::FindGamepadKey(FName actionName)
{
	TArray<UInputMappingContext*> contexts;
	FindAllMappedContextsForInputAction(FindActionByMappableActionName(actionName), contexts);
	TArray<FEnhancedActionKeyMapping> mappings;
	for (const UInputMappingContext* const context : contexts)
	{
		mappings.Append(context->GetMappings());
	}
	return FindGamepadKey(mappings, actionName);
}

void UQPPlayerInput::Native_GetActionMappings(TArray<FEnhancedActionKeyMapping>& out_keyMappings) const
{
	out_keyMappings.Append(GetEnhancedActionMappings());
}

void UQPPlayerInput::GetActionMappings(APlayerController* playerController, TArray<FEnhancedActionKeyMapping>& out_KeyMappings)
{
	if (const UQPPlayerInput* const input = playerController ? Cast<UQPPlayerInput>(playerController->PlayerInput) : nullptr)
	{
		input->Native_GetActionMappings(out_KeyMappings);
	}
}
