#include "Cheats/QPCheatBoardMenuElements.h"

#include "Cheats/SCheatTreeView.h"

TArray<FProperty*> GetCheatInputs(const UFunction* function)
{
	TArray<FProperty*> inputs;
	for (FProperty* const parameter : TFieldIterator<FProperty>(function))
	{
		if (parameter->HasAnyPropertyFlags(CPF_Parm) && !parameter->HasAnyPropertyFlags(CPF_ReturnParm))
		{
			inputs.Add(parameter);
		}
	}
	return inputs;
}

static FString GetShownName(const UFunction* function)
{
	return FName::NameToDisplayString(function->GetName(), false);
}

// Functions for all kinds of menu elements

bool FCheatMenuElement::operator<(const FCheatMenuElement& other) const
{
	return GetSortValue() != other.GetSortValue() ? GetSortValue() < other.GetSortValue()
												  : Name.Compare(other.Name, ESearchCase::IgnoreCase) < 0;
}

void FCheatMenuElement::FilterElementRecursive(const FString& filter)
{
	constexpr int32 longestExact = 2;
	const FString name = Name.ToLower();
	bIsFilteredOut =
		!filter.IsEmpty() && !(filter.Len() > longestExact ? LenientStringMatch(name, filter) : name.Contains(filter));
}

TSharedPtr<FCheatMenuElement> FCheatMenuElement::GetFirstNonFilteredSubItem()
{
	return bIsFilteredOut ? nullptr : AsShared().ToSharedPtr();
}

TSharedPtr<FCheatMenuElement> FCheatMenuElement::FindElement(const FString& name)
{
	return Name.Equals(name, ESearchCase::IgnoreCase) ? AsShared().ToSharedPtr() : nullptr;
}

void FCheatMenuElement::RequestItemExpansion(SCheatTreeView& tree) const
{
	const TSharedPtr<FCheatMenuCategory> parent = ParentElement.Pin();
	// The topmost category is not shown, so it cannot be expanded.
	if (parent && parent->ParentElement.IsValid())
	{
		parent->RequestItemExpansion(tree);
		tree.SetItemExpansion(parent, true);
	}
}

/** Returns true if the name contains the search text at this index. A few letters may be missing, additional or swapped. */
static bool IsNearlyAt(const FString& name, int32 at, const FString& search)
{
	constexpr int32 longText = 7;
	const int32 limit = search.Len() > longText ? 3 : 2;
	if (name[at] != search[0] || name[at + 1] != search[1])
	{
		return false;
	}
	int32 numErrors = 0;
	bool wasWrong = false;
	int32 i = at + 2;
	int32 j = 2;
	for (; j < search.Len() && i < name.Len(); ++i, ++j)
	{
		if (name[i] == search[j])
		{
			wasWrong = false;
			continue;
		}
		const TCHAR nextInName = i + 1 < name.Len() ? name[i + 1] : 0;
		const TCHAR nextInSearch = j + 1 < search.Len() ? search[j + 1] : 0;
		++numErrors;
		if (name[i] == ' ')
		{
			--j;
		}
		else if (search[j] == ' ')
		{
			--i;
		}
		else if (nextInName == search[j] && nextInSearch == name[i])
		{
			++i;
			++j;
		}
		else if (nextInName == search[j])
		{
			--j;
		}
		else if (nextInSearch == name[i])
		{
			--i;
		}
		else if (name[i - 1] != search[j] && search[j - 1] != name[i])
		{
			return false;
		}
		if (wasWrong || numErrors >= limit)
		{
			return false;
		}
		wasWrong = true;
	}
	return j >= search.Len();
}

bool FCheatMenuElement::LenientStringMatch(const FString& name, const FString& search)
{
	for (int32 at = 0; at <= name.Len() - search.Len(); ++at)
	{
		if (IsNearlyAt(name, at, search))
		{
			return true;
		}
	}
	return false;
}

// Categories

void FCheatMenuCategory::Add(const TSharedRef<FCheatMenuElement>& child)
{
	child->ParentElement = StaticCastSharedRef<FCheatMenuCategory>(AsShared());
	Children.Add(child);
}

TSharedRef<FCheatMenuCategory> FCheatMenuCategory::FindOrAddCategory(const FString& name)
{
	for (const TSharedPtr<FCheatMenuElement>& child : Children)
	{
		if (child->GetType() == IT_Category && child->Name.Equals(name, ESearchCase::IgnoreCase))
		{
			return StaticCastSharedPtr<FCheatMenuCategory>(child).ToSharedRef();
		}
	}
	const TSharedRef<FCheatMenuCategory> made = MakeShared<FCheatMenuCategory>(name);
	Add(made);
	return made;
}

TArray<TSharedPtr<FCheatMenuElement>> FCheatMenuCategory::GetVisibleChildren() const
{
	return Children.FilterByPredicate([](const TSharedPtr<FCheatMenuElement>& child) { return !child->bIsFilteredOut; });
}

void FCheatMenuCategory::AddReferencedObjects(FReferenceCollector& collector)
{
	for (const TSharedPtr<FCheatMenuElement>& child : Children)
	{
		child->AddReferencedObjects(collector);
	}
}

void FCheatMenuCategory::SortRecursive()
{
	for (const TSharedPtr<FCheatMenuElement>& child : Children)
	{
		child->SortRecursive();
	}
	Children.Sort([](const TSharedPtr<FCheatMenuElement>& a, const TSharedPtr<FCheatMenuElement>& b) { return *a < *b; });
}

void FCheatMenuCategory::FilterElementRecursive(const FString& filter)
{
	for (const TSharedPtr<FCheatMenuElement>& child : Children)
	{
		child->FilterElementRecursive(filter);
	}
	bIsFilteredOut = GetVisibleChildren().IsEmpty();
}

TSharedPtr<FCheatMenuElement> FCheatMenuCategory::GetFirstNonFilteredSubItem()
{
	TSharedPtr<FCheatMenuElement> found;
	for (int32 index = 0; !found && index < Children.Num(); ++index)
	{
		found = Children[index]->GetFirstNonFilteredSubItem();
	}
	return found;
}

TSharedPtr<FCheatMenuElement> FCheatMenuCategory::FindElement(const FString& name)
{
	TSharedPtr<FCheatMenuElement> found = FCheatMenuElement::FindElement(name);
	for (int32 index = 0; !found && index < Children.Num(); ++index)
	{
		found = Children[index]->FindElement(name);
	}
	return found;
}

void FCheatMenuCategory::ExpandElementRecursive(SCheatTreeView& tree)
{
	if (!bIsFilteredOut)
	{
		tree.SetItemExpansion(AsShared(), true);
		for (const TSharedPtr<FCheatMenuElement>& child : Children)
		{
			child->ExpandElementRecursive(tree);
		}
	}
}

// Cheats

FCheatMenuObject::FCheatMenuObject(UFunction* function, UObject* object)
	: FCheatMenuElement(GetShownName(function)), Function(function), Params(function), Object(object)
{
}

void FCheatMenuObject::AddReferencedObjects(FReferenceCollector& collector)
{
	collector.AddReferencedObject(Object);
	// Parameters that have been chosen already must not be garbage-collected while the player chooses the others.
	for (FObjectProperty* const parameter : TFieldIterator<FObjectProperty>(Function))
	{
		collector.AddReferencedObject(*parameter->ContainerPtrToValuePtr<UObject*>(Params.GetStructMemory()));
	}
}

void FCheatMenuObject::ExecuteCheat()
{
	if (IsValid(Object))
	{
		Object->ProcessEvent(Function, Params.GetStructMemory());
	}
}

TSharedPtr<IQPCheatBoardParameterFilter> FCheatMenuObject::GetParameterFilter(
	FName parameter, const TSharedPtr<IQPCheatBoardParameterFilter>& usual) const
{
	UFunction* const own =
		IsValid(Object) ? Object->FindFunction(*FString::Printf(TEXT("%s_ParamFilter"), *Function->GetName())) : nullptr;
	const FStructProperty* const result = own ? CastField<FStructProperty>(own->GetReturnProperty()) : nullptr;
	if (!result || result->Struct != StaticStruct<FQPCheatBoardParameterFilter>())
	{
		return usual;
	}
	FStructOnScope parameters(own);
	for (const FProperty* const input : GetCheatInputs(own))
	{
		if (const FNameProperty* const name = CastField<FNameProperty>(input))
		{
			name->SetPropertyValue_InContainer(parameters.GetStructMemory(), parameter);
		}
		else if (const FStrProperty* const text = CastField<FStrProperty>(input))
		{
			text->SetPropertyValue_InContainer(parameters.GetStructMemory(), parameter.ToString());
		}
	}
	Object->ProcessEvent(own, parameters.GetStructMemory());
	const auto* const filter = result->ContainerPtrToValuePtr<FQPCheatBoardParameterFilter>(parameters.GetStructMemory());
	return filter->Filter ? filter->Filter : usual;
}

FCheatMenuCheatToggle::FCheatMenuCheatToggle(UFunction* setter, UFunction* getter, UObject* object)
	: FCheatMenuElement(GetShownName(setter)), SetterFunction(setter), GetterFunction(getter), Object(object)
{
}

void FCheatMenuCheatToggle::AddReferencedObjects(FReferenceCollector& collector)
{
	collector.AddReferencedObject(Object);
}

bool FCheatMenuCheatToggle::GetCheatToggleState() const
{
	if (!IsValid(Object))
	{
		return false;
	}
	FStructOnScope parameters(GetterFunction);
	Object->ProcessEvent(GetterFunction, parameters.GetStructMemory());
	return CastFieldChecked<FBoolProperty>(GetterFunction->GetReturnProperty())
		->GetPropertyValue_InContainer(parameters.GetStructMemory());
}

void FCheatMenuCheatToggle::SetCheatToggleState(bool state) const
{
	if (IsValid(Object))
	{
		FStructOnScope parameters(SetterFunction);
		CastFieldChecked<FBoolProperty>(GetCheatInputs(SetterFunction)[0])
			->SetPropertyValue_InContainer(parameters.GetStructMemory(), state);
		Object->ProcessEvent(SetterFunction, parameters.GetStructMemory());
	}
}

void FCheatMenuParam::AddReferencedObjects(FReferenceCollector& collector)
{
	collector.AddReferencedObject(ObjectValue);
}
