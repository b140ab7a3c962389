#pragma once

#include "Decor/Signs/QPPrefabSignInteract.h"
#include "SampleSignWindow.generated.h"

class AQPBuildableWidgetSign;

/** Window for editing a sign, with a text field, a button for each text, and a choice for each other setting. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleSignWindow : public UQPPrefabSignInteract
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;

	AQPBuildableWidgetSign* GetSign() const;

	// Called by the buttons

	UFUNCTION()
	void WriteTitle() { Write(TEXT("Title")); }
	UFUNCTION()
	void WriteText() { Write(TEXT("Text")); }
	UFUNCTION()
	void Close();

protected:
	/** Keeps keys away from the game while the player writes. */
	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;

private:
	/** Writes the text field's content on the sign. If the player has not written anything yet, starts to edit the element's text. */
	void Write(const FString& element);
	void OfferChoices();
	/** Shows the sign's current values, which other players may have changed. */
	void ShowChoices(const FPrefabSignData& data) const;
	FString TellOfSign(const FPrefabSignData& data) const;

	TArray<TSoftClassPtr<UQPSignPrefabWidget>> Layouts;
	/** Text that the window has put into the text field, to find out whether the player has changed it since. */
	FString KnownText;
};
