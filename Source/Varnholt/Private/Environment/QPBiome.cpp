#include "Environment/QPBiome.h"

#include "Components/SkyAtmosphereComponent.h"
#include "Engine/Scene.h"
#include "Environment/QPFogSettings.h"
#include "Environment/QPSkySettings.h"
#include "QPBiomeLooks.h"
#include "Saving/VarnholtCustomVersion.h"

FSkyAtmosphereSettings::FSkyAtmosphereSettings()
{
	const USkyAtmosphereComponent& engine = *GetDefault<USkyAtmosphereComponent>();
#define TAKE(Look) Look = engine.Look;
	AIR_LOOKS(TAKE)
#undef TAKE
}

namespace
{
	constexpr float Noon = 12.f;

	void SetAtNoon(FRuntimeFloatCurve& curve, float value)
	{
		curve.EditorCurveData.UpdateOrAddKey(Noon, value);
	}

	void SetAtNoon(FRuntimeCurveLinearColor& curve, const FLinearColor& value)
	{
		const float channels[] = {value.R, value.G, value.B, value.A};
		for (int32 channel = 0; channel < 4; ++channel)
		{
			curve.ColorCurves[channel].UpdateOrAddKey(Noon, channels[channel]);
		}
	}

	float Evaluate(const FRuntimeFloatCurve& curve, float hour)
	{
		return curve.GetRichCurveConst()->Eval(hour);
	}

	FLinearColor Evaluate(const FRuntimeCurveLinearColor& curve, float hour)
	{
		return curve.GetLinearColorValue(hour);
	}

	void Assign(float& value, float found)
	{
		value = found;
	}
	void Assign(FLinearColor& value, const FLinearColor& found)
	{
		value = found;
	}
	void Assign(FVector4& value, const FLinearColor& found)
	{
		value = FVector4(found.R, found.G, found.B, found.A);
	}

	/** The biome, followed by its base biomes. */
	using FBiomes = TArray<const UQPBiome*, TInlineAllocator<8>>;
	FBiomes GetBiomes(const UQPBiome* biome)
	{
		FBiomes biomes;
		// Stops at a cycle, because two biomes may be based on each other.
		for (; biome && !biomes.Contains(biome); biome = biome->BaseBiome)
		{
			biomes.Add(biome);
		}
		return biomes;
	}

	template <typename TCurve, typename TValue>
	bool Resolve(const FBiomes& biomes, float hour, bool UQPBiome::*isSet, TCurve UQPBiome::*curve, TValue& out_value)
	{
		for (const UQPBiome* const biome : biomes)
		{
			if (biome->*isSet)
			{
				Assign(out_value, Evaluate(biome->*curve, hour));
				return true;
			}
		}
		return false;
	}

	bool HasAnything(const FCyclicRuntimeColorCurve& curve)
	{
		const FRuntimeCurveLinearColor& data = curve.mCurveData;
		return data.ExternalCurve || data.ColorCurves[0].HasAnyData() || data.ColorCurves[1].HasAnyData() ||
			   data.ColorCurves[2].HasAnyData() || data.ColorCurves[3].HasAnyData();
	}
}

UQPBiome::UQPBiome()
{
	const FExponentialFogSettings fog;
	const FSkyAtmosphereSettings air;
#define SET_FOG(Look) SetAtNoon(Look##2, fog.Look);
#define SET_AIR(Look) SetAtNoon(Look##2, air.Look);
	FOG_LOOKS(SET_FOG)
	AIR_LOOKS(SET_AIR)
#undef SET_FOG
#undef SET_AIR
	FogHeight2 = FRuntimeFloatCurve();
}

#define RESOLVE(Look)                                                                                                            \
	out_settings.Override##Look |= Resolve(biomes, hour, &UQPBiome::Override##Look, &UQPBiome::Look##2, out_settings.Look);

void UQPBiome::GetFogSettings(float hour, FExponentialFogSettings& out_settings) const
{
	const FBiomes biomes = GetBiomes(this);
	FOG_LOOKS(RESOLVE)
}

void UQPBiome::GetSkySphereSettings(float hour, FSkySphereSettings& out_settings) const
{
	const FBiomes biomes = GetBiomes(this);
	SUN_AND_MOON_LOOKS(RESOLVE)
}

void UQPBiome::GetAtmosphereSettings(float hour, FSkyAtmosphereSettings& out_settings) const
{
	const FBiomes biomes = GetBiomes(this);
	AIR_LOOKS(RESOLVE)
}

#undef RESOLVE
#define RESOLVE(Look)                                                                                                            \
	if (Resolve(biomes, hour, &UQPBiome::Override##Look, &UQPBiome::Look##2, out_settings.Look))                                 \
	{                                                                                                                            \
		out_settings.bOverride_##Look = true;                                                                                    \
	}

void UQPBiome::GetPostProcessSettings(float hour, FPostProcessSettings& out_settings) const
{
	const FBiomes biomes = GetBiomes(this);
	PICTURE_LOOKS(RESOLVE)
}

#undef RESOLVE

void UQPBiome::PostLoad()
{
	Super::PostLoad();
	const int32 version = GetLinkerCustomVersion(FVarnholtCustomVersion::GUID);
	if (version < FVarnholtCustomVersion::LuminanceOfFog)
	{
		if (HasAnything(FogInscatteringColor))
		{
			OverrideFogInscatteringLuminance = true;
		}
		if (HasAnything(DirectionalInscatteringColor))
		{
			OverrideDirectionalInscatteringLuminance = true;
		}
		FogInscatteringLuminance = FogInscatteringColor;
		DirectionalInscatteringLuminance = DirectionalInscatteringColor;
	}
	if (version < FVarnholtCustomVersion::PlainCurvesOfBiomes)
	{
#define MOVE(Look)                                                                                                               \
	Look##2 = Look.mCurveData;                                                                                                   \
	Look = {};
		FOG_LOOKS(MOVE)
		SUN_AND_MOON_LOOKS(MOVE)
		PICTURE_LOOKS(MOVE)
		AIR_LOOKS(MOVE)
#undef MOVE
	}
}
