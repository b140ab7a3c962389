#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "Console.generated.h"

/** Where players read what their commands answered. The latest lines are kept. */
UCLASS(Within = GameViewportClient, Transient)
class ENGINE_API UConsole : public UObject
{
	GENERATED_BODY()

public:
	/** One line, or several. */
	void OutputText(const FString& text);
	const TArray<FString>& GetLines() const { return Scrollback; }

private:
	TArray<FString> Scrollback;
};
