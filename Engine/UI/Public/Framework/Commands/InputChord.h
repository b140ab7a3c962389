#pragma once

#include "InputCoreTypes.h"
#include "InputChord.generated.h"

/** A key, and the modifier keys that have to be held with it. */
USTRUCT(BlueprintType)
struct FInputChord
{
	GENERATED_BODY()

	FInputChord() = default;
	FInputChord(const FKey& key, bool shift = false, bool ctrl = false, bool alt = false, bool cmd = false)
		: Key(key), bShift(shift), bCtrl(ctrl), bAlt(alt), bCmd(cmd)
	{
	}

	bool operator==(const FInputChord&) const = default;

	UPROPERTY(EditAnywhere)
	FKey Key;
	UPROPERTY(EditAnywhere)
	bool bShift = false;
	UPROPERTY(EditAnywhere)
	bool bCtrl = false;
	UPROPERTY(EditAnywhere)
	bool bAlt = false;
	UPROPERTY(EditAnywhere)
	bool bCmd = false;
};
