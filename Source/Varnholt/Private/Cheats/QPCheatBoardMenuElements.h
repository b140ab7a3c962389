#pragma once

#include "Cheats/QPCheatBoardTypes.h"
#include "Containers/String.h"
#include "UObject/Property.h"
#include "UObject/ReferenceCollector.h"
#include "UObject/StructOnScope.h"

class FCheatMenuCategory;
class SCheatTreeView;

/** An entry of the cheat board's tree. Its category holds it. */
class FCheatMenuElement : public TSharedFromThis<FCheatMenuElement>
{
public:
	enum EItemType : uint8
	{
		IT_Category = 1,
		IT_CheatToggle,
		IT_Object,
		IT_Param
	};

	explicit FCheatMenuElement(FString name) : Name(MoveTemp(name)) {}
	virtual ~FCheatMenuElement() = default;

	virtual EItemType GetType() const = 0;
	virtual void AddReferencedObjects(FReferenceCollector& collector) {}
	/** Smaller ones come first, then by name. */
	virtual int32 GetSortValue() const { return SortValue; }
	bool operator<(const FCheatMenuElement& other) const;
	virtual void SortRecursive() {}

	/** What was typed, in lower case. Small mistakes are forgiven from the third letter on. */
	virtual void FilterElementRecursive(const FString& filter);
	/** The first that can be chosen; null when none is left. */
	virtual TSharedPtr<FCheatMenuElement> GetFirstNonFilteredSubItem();
	/** By its name: itself, or something below it. */
	virtual TSharedPtr<FCheatMenuElement> FindElement(const FString& name);

	/** All of it that is left. */
	virtual void ExpandElementRecursive(SCheatTreeView& tree) {}
	/** What it stands in, so that it can be seen. */
	void RequestItemExpansion(SCheatTreeView& tree) const;

	static bool LenientStringMatch(const FString& name, const FString& search);

	const FString Name;
	TWeakPtr<FCheatMenuCategory> ParentElement;
	int16 SortValue = 0;
	bool bIsFilteredOut = false;
};

/** A heading. Nothing is searched by it. */
class FCheatMenuCategory final : public FCheatMenuElement
{
public:
	using FCheatMenuElement::FCheatMenuElement;

	EItemType GetType() const override { return IT_Category; }
	void AddReferencedObjects(FReferenceCollector& collector) override;
	/** Before what stands beside it. */
	int32 GetSortValue() const override { return SortValue - 500; }
	void SortRecursive() override;
	void FilterElementRecursive(const FString& filter) override;
	TSharedPtr<FCheatMenuElement> GetFirstNonFilteredSubItem() override;
	TSharedPtr<FCheatMenuElement> FindElement(const FString& name) override;
	void ExpandElementRecursive(SCheatTreeView& tree) override;

	void Add(const TSharedRef<FCheatMenuElement>& child);
	TArray<TSharedPtr<FCheatMenuElement>> GetVisibleChildren() const;
	/** Made when there is none. */
	TSharedRef<FCheatMenuCategory> FindOrAddCategory(const FString& name);

private:
	TArray<TSharedPtr<FCheatMenuElement>> Children;
};

/** A function to call, and the parameters that were given so far. */
class FCheatMenuObject final : public FCheatMenuElement
{
public:
	FCheatMenuObject(UFunction* function, UObject* object);

	EItemType GetType() const override { return IT_Object; }
	void AddReferencedObjects(FReferenceCollector& collector) override;
	void ExecuteCheat();
	/** The object's own filter for that parameter, if it has one. */
	TSharedPtr<IQPCheatBoardParameterFilter> GetParameterFilter(
		FName parameter, const TSharedPtr<IQPCheatBoardParameterFilter>& usual) const;

	UFunction* const Function;
	FStructOnScope Params;

private:
	TObjectPtr<UObject> Object;
};

/** Something to switch on and off: a function that takes a truth value, and one named after it that tells it. */
class FCheatMenuCheatToggle final : public FCheatMenuElement
{
public:
	FCheatMenuCheatToggle(UFunction* setter, UFunction* getter, UObject* object);

	EItemType GetType() const override { return IT_CheatToggle; }
	void AddReferencedObjects(FReferenceCollector& collector) override;
	bool GetCheatToggleState() const;
	void SetCheatToggleState(bool state) const;

private:
	UFunction* const SetterFunction;
	UFunction* const GetterFunction;
	TObjectPtr<UObject> Object;
};

/** A value that can be chosen for a parameter. */
class FCheatMenuParam final : public FCheatMenuElement
{
public:
	FCheatMenuParam(FString name, int64 number) : FCheatMenuElement(MoveTemp(name)), NumberValue(number) {}
	FCheatMenuParam(FString name, UObject* object) : FCheatMenuElement(MoveTemp(name)), ObjectValue(object) {}

	EItemType GetType() const override { return IT_Param; }
	void AddReferencedObjects(FReferenceCollector& collector) override;

	/** Of truth values and enums as well. */
	int64 NumberValue = 0;
	TObjectPtr<UObject> ObjectValue;
};

/** The inputs of a function in their order. */
TArray<FProperty*> GetCheatInputs(const UFunction* function);
