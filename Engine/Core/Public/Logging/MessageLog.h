#pragma once

#include "UObject/NameTypes.h"

class FText;

/** Named log for content creators: FMessageLog("Resources").Warning(text). Its lines also appear in the program's log. */
class ENGINE_API FMessageLog
{
public:
	explicit FMessageLog(const FName& name) : Name(name) {}

	void Info(const FText& text);
	void Warning(const FText& text);
	void Error(const FText& text);

private:
	FName Name;
};
