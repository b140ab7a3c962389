// Filling the cheat board

#include "Cheats/QPCheatBoardWidget.h"
#include "Cheats/QPCheatManager.h"
#include "Cheats/QPConsoleCommandManager.h"
#include "Cheats/SCheatTreeView.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/HUD.h"
#include "GameFramework/Pawn.h"
#include "Player/QPPlayerController.h"

TArray<UObject*> SQPCheatBoardWidget::GatherCheatObjects() const
{
	AQPPlayerController* const player = mPlayer.Get();
	const UWorld* const world = player->GetWorld();
	TArray<UObject*> objects = {mCheatManager, player, player->GetPawn(), player->GetHUD(), player->GetConsoleCommandManager(),
		world->GetAuthGameMode(), world->GetGameState()};
	objects.Append(mCheatManager->GetCheatManagerExtensions());
	GetCheatObjects.Broadcast(mCheatManager, objects);
	objects.RemoveAll([](const UObject* object) { return !object; });
	return objects;
}

/** Returns true for a function with one bool parameter and no return value. */
static bool IsSetter(const UFunction* function)
{
	const TArray<FProperty*> inputs = GetCheatInputs(function);
	return !function->GetReturnProperty() && inputs.Num() == 1 && inputs[0]->IsA<FBoolProperty>();
}

static bool IsGetter(const UFunction* function)
{
	const FProperty* const result = function->GetReturnProperty();
	return result && result->IsA<FBoolProperty>() && GetCheatInputs(function).IsEmpty();
}

/** Calls the function to get a filter. Returns null if the function returns something else. The filter is stored inside `parameters`. */
static const FQPCheatBoardGlobalParameterFilter* AskForFilter(UObject* object, UFunction* function, FStructOnScope& parameters)
{
	const FStructProperty* const result = CastField<FStructProperty>(function->GetReturnProperty());
	if (!result || result->Struct != StaticStruct<FQPCheatBoardGlobalParameterFilter>() || !GetCheatInputs(function).IsEmpty())
	{
		return nullptr;
	}
	object->ProcessEvent(function, parameters.GetStructMemory());
	const auto* const filter = result->ContainerPtrToValuePtr<FQPCheatBoardGlobalParameterFilter>(parameters.GetStructMemory());
	return filter->Filter ? filter : nullptr;
}

void SQPCheatBoardWidget::PopulateCheatMenuFromObject(UObject* object)
{
	static const FString getterEnd = TEXT("_Get");
	const IQPCheatBoardFunctionCategoryProvider* const provider = Cast<IQPCheatBoardFunctionCategoryProvider>(object);
	const TMap<FString, FString> categories = provider ? provider->GetFunctionCategories() : TMap<FString, FString>();
	TSet<FName> known;
	for (UFunction* function : TFieldIterator<UFunction>(object->GetClass()))
	{
		if (!function->HasAnyFunctionFlags(FUNC_CheatBoard) || known.Contains(function->GetFName()))
		{
			continue;
		}
		FStructOnScope answer(function);
		if (const FQPCheatBoardGlobalParameterFilter* const filter = AskForFilter(object, function, answer))
		{
			if (filter->BaseClassType)
			{
				mGlobalClassParameterFilters.Add(filter->BaseClassType, filter->Filter);
			}
			if (filter->BaseAssetType)
			{
				mGlobalAssetParameterFilters.Add(filter->BaseAssetType, filter->Filter);
			}
		}
		// The setter and the getter of a cheat share one entry. Either may be found first.
		FString name = function->GetName();
		const bool isGetter = name.RemoveFromEnd(getterEnd) && IsGetter(function);
		UFunction* const setter = isGetter ? object->FindFunction(*name) : function;
		UFunction* const getter = isGetter ? function : object->FindFunction(*(function->GetName() + getterEnd));
		TSharedPtr<FCheatMenuElement> element;
		if (setter && getter && IsSetter(setter) && IsGetter(getter))
		{
			element = MakeShared<FCheatMenuCheatToggle>(setter, getter, object);
			known.Add(setter->GetFName());
			known.Add(getter->GetFName());
			function = setter;
		}
		else
		{
			element = MakeShared<FCheatMenuObject>(function, object);
			known.Add(function->GetFName());
		}
		AddToMenu(element.ToSharedRef(), categories.FindRef(function->GetName()));
	}
}

void SQPCheatBoardWidget::AddToMenu(const TSharedRef<FCheatMenuElement>& element, const FString& category)
{
	TArray<FString> path;
	category.ParseIntoArray(path, TEXT("|"));
	if (path.IsEmpty())
	{
		path.Add(TEXT("Uncategorized"));
	}
	FString last, place;
	if (path.Last().Split(TEXT(":"), &last, &place))
	{
		path.Last() = last;
		element->SortValue = int16(FCString::Atoi(*place));
	}
	TSharedRef<FCheatMenuCategory> parent = mRootCategory;
	for (const FString& name : path)
	{
		parent = parent->FindOrAddCategory(name);
	}
	parent->Add(element);
}
