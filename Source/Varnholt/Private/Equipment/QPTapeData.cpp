#include "Equipment/QPTapeData.h"

#include "AkAudioEvent.h"
#include "Engine/AssetManager.h"
#include "Engine/StreamableManager.h"
#include "Engine/Texture2D.h"
#include "Templates/Casts.h"

TArray<FSongData> UQPTapeData::GetPlaylist(TSubclassOf<UQPTapeData> inClass)
{
	const UQPTapeData* const tape = inClass.GetDefaultObject();
	return tape ? tape->mPlaylist : TArray<FSongData>();
}

TArray<UAkAudioEvent*> UQPTapeData::GetSongs(TSubclassOf<UQPTapeData> inClass)
{
	TArray<UAkAudioEvent*> songs;
	for (const FSongData& song : GetPlaylist(inClass))
	{
		songs.Add(song.Song);
	}
	return songs;
}

void UQPTapeData::LoadSmallIcon(TSubclassOf<UQPTapeData> inClass, const FOnTapeTextureLoaded& onLoaded)
{
	const UQPTapeData* const tape = inClass.GetDefaultObject();
	LoadTapeTexture2DAsync(tape ? tape->mSmallIcon : TSoftObjectPtr<UTexture2D>(), onLoaded);
}

void UQPTapeData::LoadBigIcon(TSubclassOf<UQPTapeData> inClass, const FOnTapeTextureLoaded& onLoaded)
{
	const UQPTapeData* const tape = inClass.GetDefaultObject();
	LoadTapeTexture2DAsync(tape ? tape->mBigIcon : TSoftObjectPtr<UTexture2D>(), onLoaded);
}

void UQPTapeData::LoadTapeTexture(TSubclassOf<UQPTapeData> inClass, const FOnTapeTextureLoaded& onLoaded)
{
	const UQPTapeData* const tape = inClass.GetDefaultObject();
	LoadTapeTexture2DAsync(tape ? tape->mTapeTexture : TSoftObjectPtr<UTexture2D>(), onLoaded);
}

void UQPTapeData::LoadTapeTexture2DAsync(const TSoftObjectPtr<UTexture2D>& texture, const FOnTapeTextureLoaded& onLoaded)
{
	if (texture.IsNull() || texture.Get())
	{
		onLoaded.ExecuteIfBound(texture.Get());
		return;
	}
	const TSharedPtr<FStreamableHandle> handle =
		UAssetManager::GetStreamableManager().RequestAsyncLoad(texture.ToSoftObjectPath(), FStreamableDelegate(),
			FStreamableManager::DefaultAsyncLoadPriority, false, true, TEXT("ArrayDelegate"));
	handle->BindCompleteDelegate(FStreamableDelegate::CreateLambda(
		[handle, onLoaded] { onLoaded.ExecuteIfBound(Cast<UTexture2D>(handle->GetLoadedAsset())); }));
	handle->StartStalledHandle();
}
