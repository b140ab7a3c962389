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

// Contexts.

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

// What applies.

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

void UEnhancedInputLocalPlayerSubsystem::Rebuild()
{
	struct FContext
	{
		const UInputMappingContext* Context;
		int32 Priority;
	};
	TArray<FContext> contexts;
	for (const TPair<TObjectPtr<const UInputMappingContext>, int32>& entry : AppliedContexts)
	{
		if (entry.Key)
		{
			contexts.Add({entry.Key.Get(), entry.Value});
		}
	}
	contexts.StableSort([](const FContext& a, const FContext& b) { return a.Priority > b.Priority; });

	TArray<FAppliedKeyMapping> applied;
	TSet<FKey> consumed;
	TArray<FKey> consumedHere;
	int32 priority = 0;
	for (const FContext& context : contexts)
	{
		// Contexts of one priority take nothing from each other, so it does not matter which came first.
		if (Exchange(priority, context.Priority) != context.Priority)
		{
			consumed.Append(consumedHere);
			consumedHere.Reset();
		}
		const TArray<FEnhancedActionKeyMapping>& mappings = context.Context->GetMappings();
		for (int32 index = 0; index < mappings.Num(); ++index)
		{
			const FEnhancedActionKeyMapping& mapping = mappings[index];
			const FName name = mapping.GetMappingName();
			const FKey* const playersKey = name.IsNone() ? nullptr : PlayerMappedKeys.Find(name);
			const FKey key = playersKey ? *playersKey : mapping.Key;
			if (!mapping.Action || !key.IsValid() || consumed.Contains(key))
			{
				continue;
			}
			FAppliedKeyMapping& entry = applied.AddDefaulted_GetRef();
			entry.Mapping = mapping;
			entry.Mapping.Key = key;
			entry.Context = context.Context;
			entry.IndexInContext = index;
			entry.Mapping.Triggers.Append(mapping.Action->Triggers);
			// The player's own combination, even one of a single key, takes the place of the content's.
			if (const TArray<TWeakObjectPtr<UInputAction>>* const chords =
					name.IsNone() ? nullptr : PlayerMappedChords.Find(name))
			{
				for (const TWeakObjectPtr<UInputAction>& chord : *chords)
				{
					if (chord.IsValid())
					{
						entry.Chords.AddUnique(chord.Get());
					}
				}
			}
			else
			{
				for (const UInputTrigger* const trigger : entry.Mapping.Triggers)
				{
					const UInputTriggerChordAction* const chord = Cast<UInputTriggerChordAction>(trigger);
					if (chord && chord->ChordAction)
					{
						entry.Chords.AddUnique(chord->ChordAction);
					}
				}
			}
			// A combination takes its key only when it is complete: see UEnhancedPlayerInput.
			const bool isModifier = ModifierKeyActions.ContainsByPredicate(
				[&mapping](const TWeakObjectPtr<UInputAction>& action) { return action.Get() == mapping.Action.Get(); });
			if (mapping.Action->bConsumeInput && entry.Chords.IsEmpty() && !isModifier)
			{
				consumedHere.Add(key);
			}
		}
	}
	GetPlayerInput()->SetAppliedMappings(MoveTemp(applied), Exchange(bIgnorePressedKeys, false));
	ControlMappingsRebuiltDelegate.Broadcast();
}

// The player's own keys.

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
