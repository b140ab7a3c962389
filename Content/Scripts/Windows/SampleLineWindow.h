#pragma once

#include "Interface/QPInteractWidget.h"
#include "SampleLineWindow.generated.h"

/** Window with a text field. Enter accepts the text and closes the window, the pause key only closes it. Letter keys only type. */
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
	/** Called by the on-screen keyboard, which players with a gamepad use. */
	UFUNCTION()
	void HearVirtualKeyboard(bool bCanceled, const FText& NewText);
};

/** Sends the text as a chat message. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleChatWindow : public USampleLineWindow
{
	GENERATED_BODY()
protected:
	void Take(const FString& line) override;
};

/** Names a map marker, lets the player choose its icon, and highlights it for the other players. */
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
