#pragma once

#include "Math/MathUtility.h"

/** Converts between units of the engine, which are based on centimeters, and other units. */
struct FUnits
{
	static constexpr float CmToM(float cm) { return cm * 0.01f; }
	static constexpr float MToCm(float m) { return m * 100.f; }
	static constexpr float Cm2ToM2(float cm2) { return cm2 * 0.0001f; }
	static constexpr float M2ToCm2(float m2) { return m2 * 10000.f; }
	static constexpr float KmHToCmS(float kmh) { return kmh * (100000.f / 3600.f); }
	static constexpr float CmSToKmH(float cms) { return cms * 0.036f; }
	static constexpr float kNToN(float kN) { return kN * 1000.f; }
	static constexpr float NTokN(float N) { return N * 0.001f; }
	/** Despite their names, LiterToM3() converts cubic meters to liters, and M3ToLiter() liters to cubic meters. */
	static constexpr float LiterToM3(float liter) { return liter * 1000.f; }
	static constexpr float M3ToLiter(float m3) { return m3 * 0.001f; }
	/** Slope in percent, at most 100. */
	static float RadiansToGrade(float radians) { return FMath::Tan(FMath::Min(FMath::Abs(radians), UE_PI / 4)) * 100.f; }
};
