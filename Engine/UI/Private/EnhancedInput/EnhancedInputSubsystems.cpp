#include "EnhancedInputSubsystems.h"

#include "Engine/LocalPlayer.h"
#include "EnhancedPlayerInput.h"
#include "GameFramework/PlayerController.h"
#include "GameplayTagsManager.h"
#include "UserSettings/EnhancedInputUserSettings.h"

void UEnhancedInputLocalPlayerSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	UserSettings = NewObject<UEnhancedInputUserSettings>(this);
}

UEnhancedPlayerInput* UEnhancedInputLocalPlayerSubsystem::GetPlayerInput() const
{
	const ULocalPlayer* const player = GetLocalPlayer();
	const APlayerController* const controller = player ? player->PlayerController.Get() : nullptr;
	return controller ? Cast<UEnhancedPlayerInput>(controller->PlayerInput.Get()) : nullptr;
}

void UEnhancedInputLocalPlayerSubsystem::AddMappingContext(
	const UInputMappingContext* context, int32 priority, const FModifyContextOptions& options)
{
	if (context)
	{
		AppliedContexts.Add(context, priority);
		RequestRebuildControlMappings(options);
	}
}

void UEnhancedInputLocalPlayerSubsystem::RemoveMappingContext(
	const UInputMappingContext* context, const FModifyContextOptions& options)
{
	if (AppliedContexts.Remove(context) > 0)
	{
		RequestRebuildControlMappings(options);
	}
}

void UEnhancedInputLocalPlayerSubsystem::ClearAllMappings()
{
	AppliedContexts.Empty();
	RequestRebuildControlMappings();
}

bool UEnhancedInputLocalPlayerSubsystem::HasMappingContext(const UInputMappingContext* context) const
{
	return AppliedContexts.Contains(context);
}

bool UEnhancedInputLocalPlayerSubsystem::HasMappingContext(const UInputMappingContext* context, int32& outFoundPriority) const
{
	const int32* const priority = AppliedContexts.Find(context);
	outFoundPriority = priority ? *priority : INDEX_NONE;
	return priority != nullptr;
}

TArray<FKey> UEnhancedInputLocalPlayerSubsystem::QueryKeysMappedToAction(const UInputAction* action) const
{
	TArray<FKey> keys;
	if (const UEnhancedPlayerInput* const input = GetPlayerInput())
	{
		for (const FEnhancedActionKeyMapping& mapping : input->GetEnhancedActionMappings())
		{
			if (mapping.Action == action)
			{
				keys.AddUnique(mapping.Key);
			}
		}
	}
	return keys;
}

void UEnhancedInputLocalPlayerSubsystem::RequestRebuildControlMappings(
	const FModifyContextOptions& options, EInputMappingRebuildType type)
{
	PendingRebuild = FMath::Max(PendingRebuild, type);
	bIgnorePressedKeys |= options.bIgnoreAllPressedKeysUntilRelease;
	if (options.bForceImmediately)
	{
		RebuildIfRequested();
	}
}

void UEnhancedInputLocalPlayerSubsystem::RebuildIfRequested()
{
	UEnhancedPlayerInput* const input = PendingRebuild != EInputMappingRebuildType::None ? GetPlayerInput() : nullptr;
	if (!input)
	{
		return;
	}
	if (Exchange(PendingRebuild, EInputMappingRebuildType::None) == EInputMappingRebuildType::RebuildWithFlush)
	{
		input->FlushPressedKeys();
	}
	Rebuild();
}

TArray<TObjectPtr<const UInputAction>> UEnhancedInputLocalPlayerSubsystem::FindChords(
	const FEnhancedActionKeyMapping& mapping) const
{
	TArray<TObjectPtr<const UInputAction>> chords;
	// Chords are further keys that have to be held, such as Shift. The player's choice replaces the default, even if empty.
	const FName name = mapping.GetMappingName();
	if (const TArray<TWeakObjectPtr<UInputAction>>* const own = name.IsNone() ? nullptr : PlayerMappedChords.Find(name))
	{
		for (const TWeakObjectPtr<UInputAction>& chord : *own)
		{
			if (chord.IsValid())
			{
				chords.AddUnique(chord.Get());
			}
		}
		return chords;
	}
	for (const UInputTrigger* const trigger : mapping.Triggers)
	{
		const UInputTriggerChordAction* const chord = Cast<UInputTriggerChordAction>(trigger);
		if (chord && chord->ChordAction)
		{
			chords.AddUnique(chord->ChordAction);
		}
	}
	return chords;
}

bool UEnhancedInputLocalPlayerSubsystem::TakesKey(const FAppliedKeyMapping& above, const FAppliedKeyMapping& below) const
{
	if (above.Mapping.Key != below.Mapping.Key || AppliedContexts[above.Context] == AppliedContexts[below.Context])
	{
		// Contexts with the same priority share keys, so that their order does not matter.
		return false;
	}
	// Modifier keys, key combinations and actions that do not consume input never take the key from others.
	const UInputAction* const action = above.Mapping.Action.Get();
	const bool isModifier = ModifierKeyActions.ContainsByPredicate(
		[action](const TWeakObjectPtr<UInputAction>& modifier) { return modifier.Get() == action; });
	if (!action->bConsumeInput || !above.Chords.IsEmpty() || isModifier)
	{
		return false;
	}
	// A named mapping for G does not block Shift+G. A mapping without a name does.
	return below.Chords.IsEmpty() || above.Mapping.GetMappingName().IsNone();
}

void UEnhancedInputLocalPlayerSubsystem::Rebuild()
{
	TArray<TPair<const UInputMappingContext*, int32>> contexts;
	for (const TPair<TObjectPtr<const UInputMappingContext>, int32>& entry : AppliedContexts)
	{
		if (entry.Key)
		{
			contexts.Add({entry.Key.Get(), entry.Value});
		}
	}
	contexts.StableSort([](const auto& a, const auto& b) { return a.Value > b.Value; });

	TArray<FAppliedKeyMapping> applied;
	for (const TPair<const UInputMappingContext*, int32>& context : contexts)
	{
		const TArray<FEnhancedActionKeyMapping>& mappings = context.Key->GetMappings();
		for (int32 index = 0; index < mappings.Num(); ++index)
		{
			FAppliedKeyMapping entry;
			entry.Mapping = mappings[index];
			entry.Context = context.Key;
			entry.IndexInContext = index;
			const FName name = entry.Mapping.GetMappingName();
			const FKey* const playersKey = name.IsNone() ? nullptr : PlayerMappedKeys.Find(name);
			entry.Mapping.Key = playersKey ? *playersKey : entry.Mapping.Key;
			if (!entry.Mapping.Action || !entry.Mapping.Key.IsValid())
			{
				continue;
			}
			entry.Mapping.Triggers.Append(entry.Mapping.Action->Triggers);
			entry.Chords = FindChords(entry.Mapping);
			if (!applied.ContainsByPredicate([&](const FAppliedKeyMapping& above) { return TakesKey(above, entry); }))
			{
				applied.Add(MoveTemp(entry));
			}
		}
	}
	GetPlayerInput()->SetAppliedMappings(MoveTemp(applied), Exchange(bIgnorePressedKeys, false));
	ControlMappingsRebuiltDelegate.Broadcast();
}

int32 UEnhancedInputLocalPlayerSubsystem::AddPlayerMappedKeyInSlot(
	FName mappingName, const FKey& key, int32 slot, const FModifyContextOptions& options)
{
	if (mappingName.IsNone() || slot != 0)
	{
		return 0;
	}
	PlayerMappedKeys.Add(mappingName, key);
	RequestRebuildControlMappings(options);
	return 1;
}

void UEnhancedInputLocalPlayerSubsystem::RemoveAllPlayerMappedKeys(const FModifyContextOptions& options)
{
	PlayerMappedKeys.Empty();
	RequestRebuildControlMappings(options);
}

void UEnhancedInputLocalPlayerSubsystem::ZRT_AddPlayerMappedChordedActions(
	FName mappingName, const TArray<TWeakObjectPtr<UInputAction>>& actions)
{
	PlayerMappedChords.Add(mappingName, actions);
	RequestRebuildControlMappings();
}

void UEnhancedInputLocalPlayerSubsystem::ZRT_RemoveAllPlayerMappedChordedActions()
{
	PlayerMappedChords.Empty();
	RequestRebuildControlMappings();
}

void UEnhancedInputLocalPlayerSubsystem::ZRT_SetModifierKeyInputActions(const TArray<TWeakObjectPtr<UInputAction>>& actions)
{
	ModifierKeyActions = actions;
	RequestRebuildControlMappings();
}

bool UEnhancedInputUserSettings::RegisterInputMappingContext(const UInputMappingContext* context)
{
	bool wasKnown = true;
	if (context)
	{
		RegisteredContexts.Add(context, &wasKnown);
	}
	return !wasKnown;
}

void UEnhancedInputUserSettings::MapPlayerKey(const FMapPlayerKeyArgs& args, FGameplayTagContainer& failureReason)
{
	bool isKnown = false;
	for (const UInputMappingContext* const context : RegisteredContexts)
	{
		isKnown |= context && context->GetMappings().ContainsByPredicate([&args](const FEnhancedActionKeyMapping& mapping)
								  { return !args.MappingName.IsNone() && mapping.GetMappingName() == args.MappingName; });
	}
	if (!isKnown)
	{
		static const FGameplayTag noSuchMapping =
			UGameplayTagsManager::Get().AddNativeGameplayTag(TEXT("InputUserSettings.FailureReasons.NoMatchingMappings"));
		failureReason.AddTag(noSuchMapping);
		return;
	}
	CastChecked<UEnhancedInputLocalPlayerSubsystem>(GetOuter())->AddPlayerMappedKeyInSlot(args.MappingName, args.NewKey);
}
