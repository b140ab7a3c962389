#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "UObject/ObjectPtr.h"
#include "SlateFontInfo.generated.h"

/** A font with a size. The font is either an object or a file. */
USTRUCT(BlueprintType)
struct FSlateFontInfo
{
	GENERATED_BODY()

	FSlateFontInfo() = default;
	FSlateFontInfo(const UObject* font, float size, FName typeface = NAME_None)
		: FontObject(font), TypefaceFontName(typeface), Size(size)
	{
	}
	FSlateFontInfo(const FString& path, float size) : Path(path), Size(size) {}
	bool operator==(const FSlateFontInfo&) const = default;

	UPROPERTY(EditAnywhere)
	TObjectPtr<const UObject> FontObject;
	/** For example "Bold". */
	UPROPERTY(EditAnywhere)
	FName TypefaceFontName;
	UPROPERTY(EditAnywhere)
	FString Path;
	UPROPERTY(EditAnywhere)
	float Size = 24.f;
};
