#pragma once

#include "UObject/ObjectMacros.h"
#include "QPDisabledInputGate.generated.h"

/** Kinds of input that are disabled for a player at the moment, for example while swimming or during the tutorial. */
USTRUCT(BlueprintType)
struct FDisabledInputGate
{
	GENERATED_BODY()

	FDisabledInputGate(bool disableAll = false)
		: mJump(disableAll)
		, mCrouch(disableAll)
		, mOpenSearch(disableAll)
		, mChat(disableAll)
		, mInventory(disableAll)
		, mDismantle(disableAll)
		, mUse(disableAll)
		, mVehicleRecording(disableAll)
		, mEmote(disableAll)
		, mPhotoMode(disableAll)
		, mFlashLight(disableAll)
		, mOpenCodex(disableAll)
		, mResourceScanner(disableAll)
		, mBuildGun(disableAll)
		, mHotbar(disableAll)
		, mToggleMap(disableAll)
	{
	}

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mJump : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mCrouch : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mOpenSearch : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mChat : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mInventory : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mDismantle : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mUse : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mVehicleRecording : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mEmote : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mPhotoMode : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mFlashLight : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mOpenCodex : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mResourceScanner : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mBuildGun : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mHotbar : 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	uint8 mToggleMap : 1;
};
