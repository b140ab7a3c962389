#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "UObject/ScriptDelegates.h"
#include "UObject/SoftObjectPtr.h"
#include "QPTapeData.generated.h"

class UAkAudioEvent;
class UTexture2D;

USTRUCT(BlueprintType)
struct VARNHOLT_API FSongData
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> Song;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FName ArtistName;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FName SongName;
};

/** The texture is null if the tape has none. */
DECLARE_DYNAMIC_DELEGATE_OneParam(FOnTapeTextureLoaded, UTexture2D*, texture);

/** A tape for the boom box. Each tape is a subclass, which is passed to these static functions. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPTapeData : public UObject
{
	GENERATED_BODY()
public:
	static FText GetTitle(TSubclassOf<UQPTapeData> inClass) { return inClass ? inClass.GetDefaultObject()->mTitle : FText(); }
	UFUNCTION(BlueprintPure)
	static TArray<FSongData> GetPlaylist(TSubclassOf<UQPTapeData> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<UAkAudioEvent*> GetSongs(TSubclassOf<UQPTapeData> inClass);

	// These functions call onLoaded when the texture is loaded. If it is loaded already, they call onLoaded immediately

	UFUNCTION(BlueprintCallable)
	static void LoadSmallIcon(TSubclassOf<UQPTapeData> inClass, const FOnTapeTextureLoaded& onLoaded);
	UFUNCTION(BlueprintCallable)
	static void LoadBigIcon(TSubclassOf<UQPTapeData> inClass, const FOnTapeTextureLoaded& onLoaded);
	UFUNCTION(BlueprintCallable)
	static void LoadTapeTexture(TSubclassOf<UQPTapeData> inClass, const FOnTapeTextureLoaded& onLoaded);

protected:
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mTitle;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDescription;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSoftObjectPtr<UTexture2D> mSmallIcon;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSoftObjectPtr<UTexture2D> mBigIcon;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSoftObjectPtr<UTexture2D> mTapeTexture;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FSongData> mPlaylist;

private:
	static void LoadTapeTexture2DAsync(const TSoftObjectPtr<UTexture2D>& texture, const FOnTapeTextureLoaded& onLoaded);
};
