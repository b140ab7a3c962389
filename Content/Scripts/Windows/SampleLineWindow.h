#pragma once

#include "Interface/QPInteractWidget.h"
#include "SampleLineWindow.generated.h"

/** A line to write in. The enter key takes it and closes the window, the pause key only closes it, and no other does anything else. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleLineWindow : public UQPInteractWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;

protected:
	FReply NativeOnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	virtual void Take(const FString& line) {}

private:
	UFUNCTION()
	void HearLine(const FText& Text, ETextCommit::Type CommitMethod);
	/** Players with a gamepad write with the keyboard on the screen. */
	UFUNCTION()
	void HearVirtualKeyboard(bool bCanceled, const FText& NewText);
};

/** Says it in the chat. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleChatWindow : public USampleLineWindow
{
	GENERATED_BODY()
protected:
	void Take(const FString& line) override;
};

/** Calls the marker so, gives it an icon, and shows it to the others. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleMarkerWindow : public USampleLineWindow
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;

protected:
	void Take(const FString& line) override;

private:
	int32 ChosenIcon = INDEX_NONE;
};
