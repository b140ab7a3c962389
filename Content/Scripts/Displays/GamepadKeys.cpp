#include "GamepadKeys.h"

#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/PlayerController.h"
#include "InputMappingContext.h"
#include "InputModifiers.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerInput.h"

FKey FindGamepadKey(const TArray<FEnhancedActionKeyMapping>& mappings, FName name)
{
	const FEnhancedActionKeyMapping* const key =
		mappings.FindByPredicate([name](const FEnhancedActionKeyMapping& each) { return each.GetMappingName() == name; });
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

FText NameKeysIn(const FText& text, APlayerController* player)
{
	UQPPlayerInput* const input = player ? Cast<UQPPlayerInput>(player->PlayerInput) : nullptr;
	FString words = text.ToString();
	const auto find = [&words](const TCHAR* brace, int32 from)
	{ return from == INDEX_NONE ? INDEX_NONE : words.Find(brace, ESearchCase::CaseSensitive, ESearchDir::FromStart, from); };
	int32 begin = input && UQPBlueprintFunctionLibrary::IsUsingController(player) ? find(TEXT("{"), 0) : INDEX_NONE;
	for (int32 end = find(TEXT("}"), begin); end != INDEX_NONE; end = find(TEXT("}"), begin))
	{
		const FName name(*words.Mid(begin + 1, end - begin - 1));
		TArray<UInputMappingContext*> contexts;
		input->FindAllMappedContextsForInputAction(input->FindActionByMappableActionName(name), contexts);
		TArray<FEnhancedActionKeyMapping> mappings;
		for (const UInputMappingContext* const context : contexts)
		{
			mappings.Append(context->GetMappings());
		}
		// Without a button, it stays for the keyboard's.
		if (const FKey button = FindGamepadKey(mappings, name); button.IsValid())
		{
			words = words.Left(begin) + button.GetDisplayName().ToString() + words.Mid(end + 1);
		}
		begin = find(TEXT("{"), begin + 1);
	}
	return UQPInputLibrary::FormatStringWithInputActionNames(player, FText::FromString(words), false);
}
