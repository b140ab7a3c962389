#include "Math/Color.h"

#include "Math/MathUtility.h"
#include "Math/RandomStream.h"
#include "Math/Vector.h"

#include "Containers/String.h"
#include "Misc/HexNumber.h"
#include "Misc/Parse.h"
#include "Templates/TypeHash.h"

namespace
{
	/** Linear value of each sRGB byte. */
	struct FLightTable
	{
		float Light[256];

		FLightTable()
		{
			for (int32 i = 0; i < 256; ++i)
			{
				const double value = i / 255.;
				Light[i] = float(value <= 0.04045 ? value / 12.92 : FMath::Pow((value + 0.055) / 1.055, 2.4));
			}
		}
	};

	float ToLight(uint8 byte)
	{
		static const FLightTable Table;
		return Table.Light[byte];
	}

	float FromLight(float light)
	{
		return light <= 0.0031308f ? light * 12.92f : 1.055f * FMath::Pow(light, 1 / 2.4f) - 0.055f;
	}

	uint8 ToByte(float value)
	{
		return uint8(FMath::RoundToInt(FMath::Clamp(value, 0.f, 1.f) * 255.f));
	}

	/** Returns a bright, fully saturated color. A hue from 0 to 1 goes once around the color circle. */
	FLinearColor FromHue(float hue)
	{
		const auto part = [hue](float center)
		{
			const float distance = FMath::Abs(hue - center);
			return FMath::Clamp(2.f - 6.f * FMath::Min(distance, 1.f - distance), 0.f, 1.f);
		};
		return {part(0.f), part(1 / 3.f), part(2 / 3.f)};
	}
}

FLinearColor::FLinearColor(const FColor& colour)
	: R(ToLight(colour.R)), G(ToLight(colour.G)), B(ToLight(colour.B)), A(colour.A / 255.f)
{
}

FLinearColor::FLinearColor(const FVector& rgb) : R(float(rgb.X)), G(float(rgb.Y)), B(float(rgb.Z)), A(1.f) {}

FLinearColor::FLinearColor(const FVector3f& rgb) : R(rgb.X), G(rgb.Y), B(rgb.Z), A(1.f) {}

bool FLinearColor::Equals(const FLinearColor& c, float tolerance) const
{
	return FMath::Abs(R - c.R) <= tolerance && FMath::Abs(G - c.G) <= tolerance && FMath::Abs(B - c.B) <= tolerance &&
		   FMath::Abs(A - c.A) <= tolerance;
}

FColor FLinearColor::ToFColor(bool sRGB) const
{
	if (sRGB)
	{
		return {ToByte(FromLight(R)), ToByte(FromLight(G)), ToByte(FromLight(B)), ToByte(A)};
	}
	return {ToByte(R), ToByte(G), ToByte(B), ToByte(A)};
}

FLinearColor FLinearColor::MakeRandomColor()
{
	return FromHue(FMath::FRand());
}

FLinearColor FLinearColor::MakeRandomSeededColor(int32 seed)
{
	return FromHue(FRandomStream(seed).FRand());
}

FString FLinearColor::ToString() const
{
	return FString::Printf(TEXT("(R=%f,G=%f,B=%f,A=%f)"), R, G, B, A);
}

FColor FColor::FromHex(const FString& hex)
{
	const FString digits = hex.StartsWith(TEXT("#")) ? hex.Mid(1) : hex;
	uint8 bytes[4] = {0, 0, 0, 255};
	if ((digits.Len() != 6 && digits.Len() != 8) || HexToBytes(digits, bytes) != digits.Len() / 2)
	{
		return FColor();
	}
	return {bytes[0], bytes[1], bytes[2], bytes[3]};
}

FColor FColor::MakeRandomColor()
{
	return FLinearColor::MakeRandomColor().ToFColor(true);
}

FColor FColor::MakeRandomSeededColor(int32 seed)
{
	return FLinearColor::MakeRandomSeededColor(seed).ToFColor(true);
}

FString FColor::ToString() const
{
	return FString::Printf(TEXT("(R=%i,G=%i,B=%i,A=%i)"), R, G, B, A);
}

uint32 GetTypeHash(const FColor& colour)
{
	return colour.DWColor();
}

uint32 GetTypeHash(const FLinearColor& colour)
{
	return HashCombine(GetTypeHash(FVector(colour)), GetTypeHash(colour.A));
}
