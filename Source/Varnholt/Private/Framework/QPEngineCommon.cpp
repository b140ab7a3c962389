#include "Framework/QPEngineCommon.h"

#include "Engine/Engine.h"
#include "Engine/Texture2D.h"
#include "Environment/QPAtmosphereUpdater.h"
#include "Misc/OutputDevice.h"
#include "Misc/Parse.h"
#include "UObject/ObjectIterator.h"

void FQPEngineCommon::Init(UEngine* engine, IEngineLoop*)
{
	check(engine != nullptr);
	Engine = engine;
	AtmosphereUpdater = NewObject<UQPAtmosphereUpdater>(engine);
	UQPAtmosphereUpdater::AtmosphereUpdaterStatic = AtmosphereUpdater;
}

void FQPEngineCommon::Tick(float deltaSeconds)
{
	check(AtmosphereUpdater);
	AtmosphereUpdater->Tick(deltaSeconds);
}

bool FQPEngineCommon::Exec(UWorld*, const TCHAR* command, FOutputDevice& output)
{
	if (FParse::Command(&command, TEXT("ListHiddenTextures")))
	{
		HandleHiddenTextureStatsCommand(command, output);
		return true;
	}
	return false;
}

void FQPEngineCommon::HandleHiddenTextureStatsCommand(const TCHAR*, FOutputDevice& output)
{
	constexpr double Megabyte = 1024. * 1024.;
	struct FListed
	{
		const UTexture* Texture;
		int32 Size;
	};

	output.Log(TEXT("Listing Hidden textures."));
	TArray<FListed> textures;
	for (TObjectIterator<UTexture> it; it; ++it)
	{
		if (!it->IsA<UTexture2D>())
		{
			textures.Add({*it, int32(it->CalcTextureMemorySizeEnum(TMC_ResidentMips))});
		}
	}
	textures.Sort([](const FListed& a, const FListed& b) { return a.Size > b.Size; });

	output.Log(TEXT("MaxAllowedSize: Width x Height (Size in KB), LODGroup, Name (Type)"));
	const UEnum* const groups = StaticEnum<TextureGroup>();
	int64 total = 0;
	int64 totals[TEXTUREGROUP_MAX] = {};
	for (const FListed& listed : textures)
	{
		const UTexture& texture = *listed.Texture;
		const int32 group = texture.LODGroup;
		const bool isKnown = group >= 0 && group < TEXTUREGROUP_MAX;
		output.Logf(TEXT("%ix%i (%i KB), %s, %s (%s)"), int32(texture.GetSurfaceWidth()), int32(texture.GetSurfaceHeight()),
			listed.Size / 1024, isKnown ? *groups->GetNameStringByValue(group) : TEXT("INVALID"), *texture.GetPathName(),
			*texture.GetClass()->GetName());
		total += listed.Size;
		if (isKnown)
		{
			totals[group] += listed.Size;
		}
	}
	output.Logf(TEXT("Total size: InMem= %.2f MB Count=%d"), double(total) / Megabyte, textures.Num());
	for (int32 group = 0; group < TEXTUREGROUP_MAX; ++group)
	{
		if (totals[group] > 0)
		{
			output.Logf(
				TEXT("Total %s size: InMem= %.2f MB"), *groups->GetNameStringByValue(group), double(totals[group]) / Megabyte);
		}
	}
}
