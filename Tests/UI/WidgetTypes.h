#pragma once

#include "Blueprint/IUserObjectListEntry.h"
#include "Blueprint/UserWidget.h"
#include "Components/ListView.h"
#include "WidgetTypes.generated.h"

/** Events of all diary widgets since the last call, such as "Menu came, Menu left". */
struct FWidgetDiary
{
	static inline TArray<FString> Entries;
	static FString Take()
	{
		const FString text = FString::Join(Entries, TEXT(", "));
		Entries.Reset();
		return text;
	}
};

/** Records when it is created, shown, updated, pointed at and removed. */
UCLASS(Blueprintable)
class UDiaryWidget : public UUserWidget
{
	GENERATED_BODY()

public:
	void NativeOnInitialized() override
	{
		Super::NativeOnInitialized();
		Note(TEXT("made"));
	}
	void NativeConstruct() override
	{
		Super::NativeConstruct();
		Note(TEXT("came"));
	}
	void NativeTick(const FGeometry& geometry, float deltaTime) override
	{
		Super::NativeTick(geometry, deltaTime);
		Note(TEXT("ticked"));
	}
	void NativeOnMouseEnter(const FGeometry&, const FPointerEvent&) override { Note(TEXT("entered")); }
	void NativeOnMouseLeave(const FPointerEvent&) override { Note(TEXT("free")); }
	void NativeDestruct() override
	{
		Super::NativeDestruct();
		Note(TEXT("left"));
	}
	void SetFocusable() { bIsFocusable = true; }

	UFUNCTION()
	void HearAction() { Note(TEXT("heard")); }
	UFUNCTION()
	UWidget* ChooseNext(EUINavigation Direction) { return Next; }

	UPROPERTY()
	TObjectPtr<UWidget> Next;

private:
	void Note(const TCHAR* what) const { FWidgetDiary::Entries.Add(GetName() + TEXT(" ") + what); }
};

/** Entry of a list. Stores its item. */
UCLASS()
class UEntryWidget : public UUserWidget, public IUserObjectListEntry
{
	GENERATED_BODY()

public:
	void NativeOnListItemObjectSet(UObject* item) override
	{
		IUserObjectListEntry::NativeOnListItemObjectSet(item);
		Item = item;
	}

	UPROPERTY()
	TObjectPtr<UObject> Item;
};

/** Shows each item with a UEntryWidget. */
UCLASS()
class USampleListView : public UListView
{
	GENERATED_BODY()

protected:
	TSubclassOf<UUserWidget> GetDesiredEntryClassForItem(UObject* item) const override { return UEntryWidget::StaticClass(); }
};
