#pragma once

#include "Components/Button.h"
#include "HAL/PlatformTime.h"
#include "SampleRequests.h"
#include "SampleTextLine.h"
#include "SampleWindow.h"
#include "Templates/Function.h"
#include "Templates/SharedPointer.h"
#include "UObject/ReferenceCollector.h"
#include "SampleListWindow.generated.h"

class UPanelWidget;
class USampleEntryLine;

/**
 * The window of a thing that has things to offer: a list of entries, each a text and its buttons.
 *
 * A new one needs no class. Content derives from `Window_List` and names the function that knows what there is:
 *
 *	"Window_Ferry": { "parent": "Window_List", "events": { "ListEntries": "Ferry.List" } }
 *
 *	const FScriptBodyRegistration ListFerry(TEXT("Ferry.List"),
 *		MakeScriptBody([](USampleListWindow* window)
 *			{ window->Add(TEXT("To the island"), {{TEXT("Sail"), [=] { window->Ask<UFerryRequests>()->Server_Sail(); }}}); }));
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleListWindow : public USampleWindow
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;
	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	/** What was asked for may name things that are taken down before the server has answered. */
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	struct FButton
	{
		/** Each of a window's buttons has another one, by which players without a screen press it. */
		FString Caption;
		TFunction<void()> Press;
	};

	/** One of many to choose. Players find it by typing a part of its name. */
	struct FChoice
	{
		/** "Make" */
		FString Caption;
		TArray<FString> Options;
		/** -1 for none of them. */
		int32 Chosen = INDEX_NONE;
		TFunction<void(int32)> Choose;
	};

	/** Something to write: a name, or a number. The button beside it leads there, and takes what is new; so does the enter key. */
	struct FLine
	{
		FString Caption;
		/** What stands there by now. */
		FString Text;
		TFunction<void(const FString&)> Take;
		/** Whoever writes more is told. */
		int32 MaxLength = USampleTextLine::MaxNameLength;
	};

	/** Calls `Add` for all that there is at the moment: asked again and again while the window is open, and for each press. */
	UFUNCTION(BlueprintImplementableEvent)
	void ListEntries();
	void Add(const FString& text, TArray<FButton> buttons = {});
	void AddChoice(const FString& text, FChoice choice);
	/** One of many to look into: what the list tells about it follows. -1 while there is none. */
	int32 AddIndex(const FString& text, const FString& caption, const TArray<FString>& options);
	void AddLine(const FString& text, FLine line);

	/** For what few want to see: shows it, or hides it again. `subject` is what the button says. */
	FButton MakeFold(const FString& subject);
	bool IsUnfolded(const FString& subject) const { return Unfolded == subject; }

	/** What came of a button, where nothing else shows it. Kept for the list until the window closes. */
	void Note(const FString& outcome) { Noted = outcome; }
	const FString& GetNote() const { return Noted; }

	/**
	 * For buttons that set a part of something, and send it as a whole: they begin with what was asked for last, as long as the server's
	 * answer may be on its way. Two in a row would else undo each other.
	 *
	 * @param subject   the same for all that change the same thing
	 */
	template <typename T>
	void Change(const FString& subject, const T& shown, const TFunction<void(T&)>& change, const TFunction<void(const T&)>& ask)
	{
		constexpr double UntilAnswered = 1.5;
		constexpr double UntilAnsweredAtBest = 0.4;
		TSharedPtr<FAsked>& asked = Asked.FindOrAdd(subject);
		TArray<T> values = asked ? static_cast<const TAsked<T>&>(*asked).Values : TArray<T>();
		// Else somebody else has changed it since: what they did shall stay.
		const bool isOwn = values.ContainsByPredicate([&shown](const T& value) { return AreSame(value, shown); });
		if (!asked || FPlatformTime::Seconds() - asked->Time >= (isOwn ? UntilAnswered : UntilAnsweredAtBest))
		{
			values = {shown};
		}
		T value = values.Last();
		change(value);
		values.Add(value);
		const TSharedPtr<TAsked<T>> changed = MakeShared<TAsked<T>>();
		changed->Values = MoveTemp(values);
		asked = changed;
		ask(value);
	}

	/** What the window is for; null if it is of another type. */
	template <typename T = AActor>
	T* GetThing() const
	{
		return Cast<T>(mInteractObject.Get());
	}
	/** For the buttons: what the server can be asked. */
	template <typename T = USampleRequests>
	T* Ask() const
	{
		return USampleRequests::Get<T>(GetBody());
	}
	AQPCharacterPlayer* GetBody() const;

	/** Lists that come later leave this inventory out. */
	void MarkListed(const UQPInventoryComponent* inventory) { ListedInventories.Add(inventory); }
	bool HasListed(const UQPInventoryComponent* inventory) const { return ListedInventories.Contains(inventory); }

private:
	struct FEntry
	{
		FString Text;
		TArray<FButton> Buttons;
		/** Without options there is none. */
		FChoice Choice;
		/** Without a caption there is none. */
		FLine Line;

		bool LooksLike(const FEntry& other) const;
	};

	struct FAsked
	{
		virtual ~FAsked() = default;
		virtual void AddReferences(FReferenceCollector& collector) = 0;
		double Time = FPlatformTime::Seconds();
	};
	template <typename T>
	struct TAsked : FAsked
	{
		void AddReferences(FReferenceCollector& collector) override { AddReferencesOf(collector, Values); }
		/** What was shown before, and all that was asked for since then. */
		TArray<T> Values;
	};
	template <typename StructType>
	static bool AreSame(const StructType& one, const StructType& other)
	{
		return StructType::StaticStruct()->CompareScriptStruct(&one, &other, 0);
	}
	template <typename StructType>
	static bool AreSame(const TArray<StructType>& some, const TArray<StructType>& others)
	{
		bool areSame = some.Num() == others.Num();
		for (int32 index = 0; areSame && index < some.Num(); ++index)
		{
			areSame = AreSame(some[index], others[index]);
		}
		return areSame;
	}
	template <typename StructType>
	static void AddReferencesOf(FReferenceCollector& collector, StructType& value)
	{
		collector.AddPropertyReferences(StructType::StaticStruct(), &value);
	}
	template <typename StructType>
	static void AddReferencesOf(FReferenceCollector& collector, TArray<StructType>& values)
	{
		for (StructType& value : values)
		{
			AddReferencesOf(collector, value);
		}
	}

	/** All that there is at the moment. What is shown stays, and may know of things that are gone by now. */
	TArray<FEntry> ListNow();
	void Refresh();
	/** Of the button, choice or line that has the focus. */
	FString FindFocused() const;
	bool IsChoosing() const;
	void Show(UPanelWidget& place, int32 index);
	// What players do with an entry, as it is now.
	void Press(int32 index, const FString& caption);
	void Choose(int32 index, const FString& caption, int32 option);
	void Take(int32 index, const FString& caption, const FString& words);
	USampleEntryLine* FindLineInUse() const;

	TArray<FEntry> Entries;
	/** Whose contents are among them. */
	TSet<const UQPInventoryComponent*> ListedInventories;
	/** Of the server, by subject. */
	TMap<FString, TSharedPtr<FAsked>> Asked;
	/** The subject that the player looks into. */
	FString Unfolded;
	FString Noted;
	float SecondsShown = 0.f;
};

/** A button of an entry. */
UCLASS()
class USampleEntryButton : public UButton
{
	GENERATED_BODY()
public:
	void Init(const FString& caption, const TFunction<void()>& press);

	const FString& GetCaption() const { return Caption; }

private:
	UFUNCTION()
	void Press();

	FString Caption;
	TFunction<void()> OnPress;
};

/** The line of an entry. */
UCLASS()
class USampleEntryLine : public USampleTextLine
{
	GENERATED_BODY()
public:
	void Init(const FString& caption, const FString& text, const TFunction<void(const FString&)>& take);
	void Take();

	FString GetCaption() const { return Caption + TEXT(":"); }
	/** The player has written something there that nobody has taken yet. */
	bool IsInUse() const { return !GetText().ToString().Equals(Before); }

private:
	UFUNCTION()
	void HearLine(const FText& Text, ETextCommit::Type CommitMethod);

	FString Caption;
	FString Before;
	TFunction<void(const FString&)> OnTake;
};
