#pragma once

#include "Internationalization/Text.h"
#include "UObject/Object.h"
#include "NewsListener.generated.h"

UCLASS()
class UNewsListener : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION()
	void Hear(FText news) { News.Add(news.ToString()); }

	TArray<FString> News;
};
