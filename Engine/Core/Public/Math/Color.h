#pragma once

#include "CoreTypes.h"
#include "Math/MathFwd.h"

class FString;

/** Linear color. Its channels may have any value. */
struct ENGINE_API FLinearColor
{
	float R = 0;
	float G = 0;
	float B = 0;
	float A = 0;

	static const FLinearColor White;
	static const FLinearColor Gray;
	static const FLinearColor Black;
	static const FLinearColor Transparent;
	static const FLinearColor Red;
	static const FLinearColor Green;
	static const FLinearColor Blue;
	static const FLinearColor Yellow;

	constexpr FLinearColor() = default;
	constexpr FLinearColor(float r, float g, float b, float a = 1.f) : R(r), G(g), B(b), A(a) {}
	explicit constexpr FLinearColor(EForceInit) {}
	/** Converts a color from sRGB to linear values. FColor::ReinterpretAsLinear takes over the values without this conversion. */
	FLinearColor(const FColor& colour);
	explicit FLinearColor(const FVector& rgb);
	explicit FLinearColor(const FVector3f& rgb);

	constexpr FLinearColor operator+(const FLinearColor& c) const { return {R + c.R, G + c.G, B + c.B, A + c.A}; }
	constexpr FLinearColor operator-(const FLinearColor& c) const { return {R - c.R, G - c.G, B - c.B, A - c.A}; }
	constexpr FLinearColor operator*(const FLinearColor& c) const { return {R * c.R, G * c.G, B * c.B, A * c.A}; }
	constexpr FLinearColor operator*(float scale) const { return {R * scale, G * scale, B * scale, A * scale}; }
	constexpr FLinearColor operator/(float scale) const { return {R / scale, G / scale, B / scale, A / scale}; }
	constexpr FLinearColor& operator+=(const FLinearColor& c) { return *this = *this + c; }
	constexpr FLinearColor& operator*=(float scale) { return *this = *this * scale; }
	/** Compares exactly, including alpha. */
	constexpr bool operator==(const FLinearColor&) const = default;
	bool Equals(const FLinearColor& c, float tolerance = 1.e-4f) const;

	/** Clamps the channels and converts them to bytes. With `sRGB`, linear values are converted to sRGB. */
	FColor ToFColor(bool sRGB) const;
	/** Returns a bright, fully saturated color of a random hue. */
	static FLinearColor MakeRandomColor();
	static FLinearColor MakeRandomSeededColor(int32 seed);

	/** For example "(R=1.000000,G=0.500000,B=0.000000,A=1.000000)". */
	FString ToString() const;
};

/** Color with one byte for each channel, usually in sRGB. In memory, blue comes first. */
struct ENGINE_API FColor
{
	uint8 B = 0;
	uint8 G = 0;
	uint8 R = 0;
	uint8 A = 0;

	static const FColor White;
	static const FColor Black;
	static const FColor Transparent;
	static const FColor Red;
	static const FColor Green;
	static const FColor Blue;
	static const FColor Yellow;
	static const FColor Cyan;
	static const FColor Magenta;
	static const FColor Orange;
	static const FColor Purple;

	constexpr FColor() = default;
	constexpr FColor(uint8 r, uint8 g, uint8 b, uint8 a = 255) : B(b), G(g), R(r), A(a) {}
	explicit constexpr FColor(EForceInit) {}
	/** Creates a color from a number of the form 0xAARRGGBB. */
	explicit constexpr FColor(uint32 packed)
		: B(uint8(packed)), G(uint8(packed >> 8)), R(uint8(packed >> 16)), A(uint8(packed >> 24))
	{
	}

	constexpr bool operator==(const FColor&) const = default;
	constexpr uint32 DWColor() const { return uint32(A) << 24 | uint32(R) << 16 | uint32(G) << 8 | B; }

	/** Divides every byte by 255, without the sRGB curve. */
	FLinearColor ReinterpretAsLinear() const { return {R / 255.f, G / 255.f, B / 255.f, A / 255.f}; }

	/** Parses "RRGGBB" (opaque) and "RRGGBBAA", with or without a leading "#". Returns transparent black for any other text. */
	static FColor FromHex(const FString& hex);
	static FColor MakeRandomColor();
	static FColor MakeRandomSeededColor(int32 seed);

	/** For example "(R=255,G=128,B=0,A=255)". */
	FString ToString() const;
};

inline constexpr FLinearColor FLinearColor::White{1, 1, 1};
inline constexpr FLinearColor FLinearColor::Gray{0.5f, 0.5f, 0.5f};
inline constexpr FLinearColor FLinearColor::Black{0, 0, 0};
inline constexpr FLinearColor FLinearColor::Transparent{0, 0, 0, 0};
inline constexpr FLinearColor FLinearColor::Red{1, 0, 0};
inline constexpr FLinearColor FLinearColor::Green{0, 1, 0};
inline constexpr FLinearColor FLinearColor::Blue{0, 0, 1};
inline constexpr FLinearColor FLinearColor::Yellow{1, 1, 0};

inline constexpr FColor FColor::White{255, 255, 255};
inline constexpr FColor FColor::Black{0, 0, 0};
inline constexpr FColor FColor::Transparent{0, 0, 0, 0};
inline constexpr FColor FColor::Red{255, 0, 0};
inline constexpr FColor FColor::Green{0, 255, 0};
inline constexpr FColor FColor::Blue{0, 0, 255};
inline constexpr FColor FColor::Yellow{255, 255, 0};
inline constexpr FColor FColor::Cyan{0, 255, 255};
inline constexpr FColor FColor::Magenta{255, 0, 255};
inline constexpr FColor FColor::Orange{243, 156, 18};
inline constexpr FColor FColor::Purple{169, 7, 228};

ENGINE_API uint32 GetTypeHash(const FColor& colour);
ENGINE_API uint32 GetTypeHash(const FLinearColor& colour);
