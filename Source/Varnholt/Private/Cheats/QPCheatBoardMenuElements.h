#pragma once

#include "Cheats/QPCheatBoardTypes.h"
#include "Containers/String.h"
#include "UObject/Property.h"
#include "UObject/ReferenceCollector.h"
#include "UObject/StructOnScope.h"

class FCheatMenuCategory;
class SCheatTreeView;

/** An entry in the tree of the cheat board. Owned by its category. */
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
	/** Lower values come first. Entries with the same value are sorted by name. */
	virtual int32 GetSortValue() const { return SortValue; }
	bool operator<(const FCheatMenuElement& other) const;
	virtual void SortRecursive() {}

	/** Hides the entry if it does not match the lowercase filter. From three letters, small typing errors are tolerated. */
	virtual void FilterElementRecursive(const FString& filter);
	/** Returns the first visible entry that can be chosen, or null. */
	virtual TSharedPtr<FCheatMenuElement> GetFirstNonFilteredSubItem();
	/** Searches this entry and everything below it by name. */
	virtual TSharedPtr<FCheatMenuElement> FindElement(const FString& name);

	/** Expands all categories that are still visible with the current filter. */
	virtual void ExpandElementRecursive(SCheatTreeView& tree) {}
	/** Expands the categories above this entry, so that it becomes visible. */
	void RequestItemExpansion(SCheatTreeView& tree) const;

	static bool LenientStringMatch(const FString& name, const FString& search);

	const FString Name;
	TWeakPtr<FCheatMenuCategory> ParentElement;
	int16 SortValue = 0;
	bool bIsFilteredOut = false;
};

/** Category in the tree. Visible if at least one of its entries matches the filter. */
class FCheatMenuCategory final : public FCheatMenuElement
{
public:
	using FCheatMenuElement::FCheatMenuElement;

	EItemType GetType() const override { return IT_Category; }
	void AddReferencedObjects(FReferenceCollector& collector) override;
	/** Categories come before other entries. */
	int32 GetSortValue() const override { return SortValue - 500; }
	void SortRecursive() override;
	void FilterElementRecursive(const FString& filter) override;
	TSharedPtr<FCheatMenuElement> GetFirstNonFilteredSubItem() override;
	TSharedPtr<FCheatMenuElement> FindElement(const FString& name) override;
	void ExpandElementRecursive(SCheatTreeView& tree) override;

	void Add(const TSharedRef<FCheatMenuElement>& child);
	TArray<TSharedPtr<FCheatMenuElement>> GetVisibleChildren() const;
	TSharedRef<FCheatMenuCategory> FindOrAddCategory(const FString& name);

private:
	TArray<TSharedPtr<FCheatMenuElement>> Children;
};

/** Menu entry for a function, with the parameters that have been entered so far. */
class FCheatMenuObject final : public FCheatMenuElement
{
public:
	FCheatMenuObject(UFunction* function, UObject* object);

	EItemType GetType() const override { return IT_Object; }
	void AddReferencedObjects(FReferenceCollector& collector) override;
	void ExecuteCheat();
	/** Returns the filter that the object defines for this parameter. If there is none, returns `usual`. */
	TSharedPtr<IQPCheatBoardParameterFilter> GetParameterFilter(
		FName parameter, const TSharedPtr<IQPCheatBoardParameterFilter>& usual) const;

	UFunction* const Function;
	FStructOnScope Params;

private:
	TObjectPtr<UObject> Object;
};

/** A cheat that can be switched on and off. The getter has the setter's name plus "_Get". */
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

/** Menu entry for one possible value of a parameter. */
class FCheatMenuParam final : public FCheatMenuElement
{
public:
	FCheatMenuParam(FString name, int64 number) : FCheatMenuElement(MoveTemp(name)), NumberValue(number) {}
	FCheatMenuParam(FString name, UObject* object) : FCheatMenuElement(MoveTemp(name)), ObjectValue(object) {}

	EItemType GetType() const override { return IT_Param; }
	void AddReferencedObjects(FReferenceCollector& collector) override;

	/** Value of a number, bool or enum. */
	int64 NumberValue = 0;
	TObjectPtr<UObject> ObjectValue;
};

/** Returns the parameters of a function in order, without the return value. */
TArray<FProperty*> GetCheatInputs(const UFunction* function);
