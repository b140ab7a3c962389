#pragma once

#include "Components/Button.h"
#include "SampleTextLine.h"
#include "SampleWindow.h"
#include "Templates/Function.h"
#include "SampleListWindow.generated.h"

class UPanelWidget;
class USampleEntryLine;

/**
 * A window with a list of entries. Each entry is a text with buttons, a choice or a text field.
 *
 * A new window needs no C++ class. Add a JSON entry that derives from `Window_List` and names the function that lists the entries:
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

	/** Where the focus goes after a press. A double press must not buy or delete a second thing. */
	enum class EFocus : uint8
	{
		/**
		 * Stays on the button, or in its place. Moves to `Close` if another entry has moved up into this place (see FButton::Verb), or if
		 * another player has pressed the button. Otherwise, two players who press "Turn off" one after the other would turn the lamp on again.
		 */
		Stays,
		/** Moves to `Close`. Needed if a new button that does harm can replace this one, such as the next upgrade. */
		Closes
	};

	struct FButton
	{
		/** Has to be unique in the window, because players without a screen press buttons by caption. */
		FString Caption;
		TFunction<void()> Press;
		EFocus Focus = EFocus::Stays;
		/**
		 * Only for buttons that players press in a row, such as "Take" for one item after another. The focus then also stays if the entry that
		 * has moved up has a button with the same verb. So one press too many does nothing else, such as taking fuel out of a tank.
		 */
		FString Verb;
	};

	/** A choice of one of many options. Players search an option by typing a part of its name. */
	struct FChoice
	{
		/** Example: "Make" */
		FString Caption;
		TArray<FString> Options;
		/** Index in Options, or INDEX_NONE. */
		int32 Chosen = INDEX_NONE;
		TFunction<void(int32)> Choose;
	};

	/** A text field for a name or a number. The button beside it starts the input and accepts the new text. Enter accepts it, too. */
	struct FLine
	{
		FString Caption;
		FString Text;
		TFunction<void(const FString&)> Take;
		/** Longer input is rejected with a message. */
		int32 MaxLength = USampleTextLine::MaxNameLength;
		/** True if players are warned before they replace a text that somebody else has written in the meantime. */
		bool IsShared = false;
	};

	/** Calls `Add` for all current entries. Called several times per second while the window is open, and for each button press. */
	UFUNCTION(BlueprintImplementableEvent)
	void ListEntries();
	void Add(const FString& text, TArray<FButton> buttons = {});
	void AddChoice(const FString& text, FChoice choice);
	/**
	 * Adds a choice of subjects. Returns the index of the chosen subject, or INDEX_NONE. The caller lists the details of this subject
	 * below.
	 */
	int32 AddIndex(const FString& text, const FString& caption, const TArray<FString>& options);
	void AddLine(const FString& text, FLine line);

	/** Returns a button that shows or hides the details of `subject`. Only one subject can be open at a time. */
	FButton MakeFold(const FString& subject);
	bool IsUnfolded(const FString& subject) const { return Unfolded == subject; }

	/** Stores the result of a button press for `ListEntries` to show, until the window closes. */
	void Note(const FString& outcome) { Noted = outcome; }
	const FString& GetNote() const { return Noted; }
	/** Shows a question. Calls the function if the player confirms it and the window is still open. */
	void Confirm(const FString& question, const TFunction<void()>& whenConfirmed);

	/** Returns the object that the window was opened for. Null if it has another type. */
	template <typename T = AActor>
	T* GetThing() const
	{
		return Cast<T>(mInteractObject.Get());
	}
	AQPCharacterPlayer* GetBody() const;

	/** Marks the inventory as listed, so that later lists leave it out. */
	void MarkListed(const UQPInventoryComponent* inventory) { ListedInventories.Add(inventory); }
	bool HasListed(const UQPInventoryComponent* inventory) const { return ListedInventories.Contains(inventory); }

private:
	struct FEntry
	{
		FString Text;
		TArray<FButton> Buttons;
		/** The entry only has a choice if this member contains options. */
		FChoice Choice;
		/** Without a caption, the entry has no text field. */
		FLine Line;

		bool LooksLike(const FEntry& other) const;
	};

	/** Returns the current entries. `Entries` stays as it is, and may refer to objects that no longer exist. */
	TArray<FEntry> ListNow();
	void Refresh();
	/** Returns the button, choice or text field that has the focus. Null if another widget has it. */
	const UWidget* FindFocused() const;
	bool IsChoosing() const;
	void Show(UPanelWidget& place, int32 index);
	// Input handlers. They search the entry in the current list, because the list may have changed since the entry was shown.
	void Press(int32 index, const FString& caption);
	void Choose(int32 index, const FString& caption, int32 option);
	void Take(int32 index, const FString& caption, const FString& words);
	USampleEntryLine* FindLineInUse() const;
	/** Returns null if no entry has a button with this caption. */
	static const FButton* FindButton(const TArray<FEntry>& entries, const FString& caption);
	UFUNCTION()
	void HearAnswer(bool isConfirmed);

	TArray<FEntry> Entries;
	/** Inventories whose items are among the entries. */
	TSet<const UQPInventoryComponent*> ListedInventories;
	/** Subject whose details are shown. */
	FString Unfolded;
	FString Noted;
	/** Caption of the button that this player has pressed last. */
	FString Pressed;
	TFunction<void()> WhenConfirmed;
	float SecondsShown = 0.f;
};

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

/** Text field of an entry. */
UCLASS()
class USampleEntryLine : public USampleTextLine
{
	GENERATED_BODY()
public:
	void Init(const USampleListWindow::FLine& line, const TFunction<void(const FString&)>& take);
	void Take();
	/** Keeps what the player has written in the text field that this one replaces. */
	void Continue(const USampleEntryLine& replaced);

	FString GetCaption() const { return Caption + TEXT(":"); }
	/** Returns true if the player has written something that is not accepted yet. */
	bool IsInUse() const { return !GetText().ToString().Equals(Before); }

private:
	UFUNCTION()
	void HearLine(const FText& Text, ETextCommit::Type CommitMethod);

	FString Caption;
	FString Before;
	bool bIsShared = false;
	/** True if somebody else has changed the text since the player began to write. */
	bool bIsOutdated = false;
	TFunction<void(const FString&)> OnTake;
};
