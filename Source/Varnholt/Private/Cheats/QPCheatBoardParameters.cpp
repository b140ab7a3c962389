// Entering the parameters of a cheat, one after the other

#include "AssetRegistry/IAssetRegistry.h"
#include "Cheats/QPCheatBoardWidget.h"
#include "Cheats/QPCheatManager.h"
#include "Cheats/SCheatTreeView.h"
#include "Engine/DataAsset.h"
#include "UObject/ObjectGlobals.h"
#include "VarnholtLog.h"
#include "Widgets/Text/STextBlock.h"

void SQPCheatBoardWidget::ShowInputWindowForNextCheatParameter()
{
	check(mCurrentCheat.IsValid());
	const TArray<FProperty*> parameters = GetCheatInputs(mCurrentCheat->Function);
	++mCurrentParameter;
	if (parameters.IsValidIndex(mCurrentParameter))
	{
		mTitleText->SetText(FText::FromString(
			FString::Printf(TEXT("%s: %s"), *mCurrentCheat->Function->GetName(), *parameters[mCurrentParameter]->GetName())));
		ShowInputWindowForProperty(*parameters[mCurrentParameter]);
		return;
	}
	const TSharedPtr<FCheatMenuObject> cheat = Exchange(mCurrentCheat, nullptr);
	cheat->ExecuteCheat();
	// The cheat may have closed the board.
	if (IsOnScreen())
	{
		ResetMenu();
	}
}

void SQPCheatBoardWidget::ShowInputWindowForProperty(const FProperty& parameter)
{
	const FNumericProperty* const number = CastField<FNumericProperty>(&parameter);
	const FObjectProperty* const object = CastField<FObjectProperty>(&parameter);
	if (parameter.IsA<FBoolProperty>())
	{
		const TSharedRef<FCheatMenuCategory> choices = MakeShared<FCheatMenuCategory>(TEXT("Select Obj"));
		choices->Add(MakeShared<FCheatMenuParam>(TEXT("True"), int64(1)));
		choices->Add(MakeShared<FCheatMenuParam>(TEXT("False"), int64(0)));
		ShowMenu(choices, GetSelection());
	}
	else if (const FEnumProperty* const choice = CastField<FEnumProperty>(&parameter))
	{
		ShowInputWindowForEnum(*choice->GetEnum());
	}
	else if (number && number->IsEnum())
	{
		ShowInputWindowForEnum(*number->GetIntPropertyEnum());
	}
	else if (number)
	{
		const FString last = GetSelection().LastInputValue;
		ShowInputWindowForText(FText(), last.IsEmpty() ? TEXT("1") : last);
	}
	else if (const FClassProperty* const type = CastField<FClassProperty>(&parameter))
	{
		ShowInputForClass(type->MetaClass, *mCurrentCheat->GetParameterFilter(parameter.GetFName(),
											   ResolveGlobalParameterFilter(mGlobalClassParameterFilters, type->MetaClass)));
	}
	else if (parameter.IsA<FStrProperty>() || parameter.IsA<FTextProperty>() || parameter.IsA<FNameProperty>())
	{
		ShowInputWindowForText(FText::FromString(parameter.GetName()), GetSelection().LastInputValue);
	}
	else if (object && object->PropertyClass->IsChildOf(UDataAsset::StaticClass()))
	{
		ShowInputForAsset(
			object->PropertyClass, *mCurrentCheat->GetParameterFilter(parameter.GetFName(),
									   ResolveGlobalParameterFilter(mGlobalAssetParameterFilters, object->PropertyClass)));
	}
	else
	{
		if (object)
		{
			UE_LOG(LogGame, Warning, TEXT("Object Property %s Class '%s' is not supported as a parameter in the cheat board."),
				*object->GetPathName(), *object->PropertyClass->GetPathName());
		}
		else
		{
			UE_LOG(LogGame, Warning, TEXT("%s is not supported as a parameter in the cheat board."), *parameter.GetFullName());
		}
		ResetMenu();
	}
}

// Choosing a value

void SQPCheatBoardWidget::ShowInputWindowForEnum(const UEnum& type)
{
	const TSharedRef<FCheatMenuCategory> choices = MakeShared<FCheatMenuCategory>(TEXT("Select Obj"));
	for (int32 index = 0; index < type.NumEnums(); ++index)
	{
		choices->Add(MakeShared<FCheatMenuParam>(
			FName::NameToDisplayString(type.GetNameStringByIndex(index), false), type.GetValueByIndex(index)));
	}
	ShowMenu(choices, GetSelection());
}

static TSharedRef<FCheatMenuCategory> MakeChoices(TArray<UObject*>& objects, TFunctionRef<FString(UObject*)> getName)
{
	const TSharedRef<FCheatMenuCategory> choices = MakeShared<FCheatMenuCategory>(TEXT("Select Obj"));
	objects.Sort(
		[](const UObject& a, const UObject& b) { return a.GetName().Compare(b.GetName(), ESearchCase::IgnoreCase) < 0; });
	for (UObject* const object : objects)
	{
		choices->Add(MakeShared<FCheatMenuParam>(getName(object), object));
	}
	return choices;
}

void SQPCheatBoardWidget::ShowInputForClass(UClass* base, IQPCheatBoardParameterFilter& filter)
{
	TSet<FTopLevelAssetPath> names;
	IAssetRegistry::GetChecked().GetDerivedClassNames({base->GetClassPathName()}, names);
	TArray<UObject*> types;
	for (const FTopLevelAssetPath& name : names)
	{
		UClass* const type = LoadClass<UObject>(nullptr, *name.ToString());
		if (type && type != base && !type->HasAnyClassFlags(CLASS_Abstract | CLASS_Deprecated) &&
			!filter.IsClassFilteredOut(type))
		{
			types.Add(type);
		}
	}
	ShowMenu(MakeChoices(types, [&](UObject* type) { return filter.GetPrettifiedClassName(CastChecked<UClass>(type)); }),
		GetSelection());
}

void SQPCheatBoardWidget::ShowInputForAsset(const UClass* type, IQPCheatBoardParameterFilter& filter)
{
	TArray<FAssetData> found;
	IAssetRegistry::GetChecked().GetAssetsByClass(type->GetClassPathName(), found);
	TArray<UObject*> assets;
	for (const FAssetData& data : found)
	{
		UObject* const asset = data.GetAsset();
		if (asset && !filter.IsAssetFilteredOut(asset))
		{
			assets.Add(asset);
		}
	}
	ShowMenu(MakeChoices(assets, [&](UObject* asset) { return filter.GetPrettifiedAssetName(asset); }), GetSelection());
}

SQPCheatBoardWidget::FFilter SQPCheatBoardWidget::ResolveGlobalParameterFilter(
	const TMap<const UClass*, FFilter>& filters, const UClass* type)
{
	for (; type; type = type->GetSuperClass())
	{
		if (const FFilter* const filter = filters.Find(type))
		{
			return *filter;
		}
	}
	return MakeShared<IQPCheatBoardParameterFilter>();
}

void SQPCheatBoardWidget::OnParamPicked(const FCheatMenuParam& choice)
{
	check(mCurrentCheat.IsValid());
	const FProperty* const parameter = GetCheatInputs(mCurrentCheat->Function)[mCurrentParameter];
	void* const value = parameter->ContainerPtrToValuePtr(mCurrentCheat->Params.GetStructMemory());
	if (const FBoolProperty* const truth = CastField<FBoolProperty>(parameter))
	{
		truth->SetPropertyValue(value, choice.NumberValue != 0);
	}
	else if (const FObjectProperty* const object = CastField<FObjectProperty>(parameter))
	{
		object->SetObjectPropertyValue(value, choice.ObjectValue);
	}
	else
	{
		const FEnumProperty* const type = CastField<FEnumProperty>(parameter);
		const FNumericProperty* const number =
			type ? type->GetUnderlyingProperty() : static_cast<const FNumericProperty*>(parameter);
		number->SetIntPropertyValue(value, choice.NumberValue);
	}
	ShowInputWindowForNextCheatParameter();
}

// Typing a value

void SQPCheatBoardWidget::ShowInputWindowForText(const FText& hint, const FString& initial)
{
	mFilterRow->SetVisibility(EVisibility::Collapsed);
	const TSharedRef<SEditableTextBox> field = SNew(SEditableTextBox)
												   .Style(&mEditableTextBoxStyle)
												   .Text(FText::FromString(initial))
												   .HintText(hint)
												   .OnKeyDownHandler(this, &SQPCheatBoardWidget::OnFieldKeyDown)
												   .OnTextCommitted(this, &SQPCheatBoardWidget::OnInputTextCommitted);
	mButtonSlot->AttachWidget(field);
	FSlateApplication::Get().SetUserFocus(0, field);
	field->SelectAllText();
}

void SQPCheatBoardWidget::OnInputTextCommitted(const FText& text, ETextCommit::Type how)
{
	if (how != ETextCommit::OnEnter || !mCurrentCheat)
	{
		return;
	}
	FCheatBoardParamSelectionData selection = GetSelection();
	selection.LastInputValue = text.ToString();
	SetSelection(selection);

	const FProperty* const parameter = GetCheatInputs(mCurrentCheat->Function)[mCurrentParameter];
	void* const value = parameter->ContainerPtrToValuePtr(mCurrentCheat->Params.GetStructMemory());
	if (const FNumericProperty* const number = CastField<FNumericProperty>(parameter))
	{
		number->SetNumericPropertyValueFromString(value, *selection.LastInputValue);
	}
	else if (const FStrProperty* const string = CastField<FStrProperty>(parameter))
	{
		string->SetPropertyValue(value, selection.LastInputValue);
	}
	else if (const FTextProperty* const words = CastField<FTextProperty>(parameter))
	{
		words->SetPropertyValue(value, text);
	}
	else if (const FNameProperty* const name = CastField<FNameProperty>(parameter))
	{
		FString valid = selection.LastInputValue;
		for (const TCHAR* character = INVALID_NAME_CHARACTERS; *character; ++character)
		{
			valid.ReplaceInline(*FString::Chr(*character), TEXT(""));
		}
		name->SetPropertyValue(value, FName(valid));
	}
	ShowInputWindowForNextCheatParameter();
}
