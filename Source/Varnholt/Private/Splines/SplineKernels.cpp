#include "Splines/SplineKernels.h"

#include "HAL/PlatformMisc.h"

#include <immintrin.h>

namespace
{
	struct FSegmentArrays
	{
		FVector3f* StartPositions;
		FVector3f* StartTangents;
		FVector3f* EndPositions;
		FVector3f* EndTangents;
		float* SegmentAlphas;
	};

	struct FFrameSources
	{
		const FVector3f* StartPositions;
		const FVector3f* StartTangents;
		const FVector3f* EndPositions;
		const FVector3f* EndTangents;
		const FTransform3f* Transforms;
		const float* SegmentAlphas;
	};

	// The kernels are in SplineKernelLanes.inl, which is included once for each instruction set.

	namespace Sse
	{
#define LANES 4
#define ESTIMATE_INV_SQRT _mm_rsqrt_ps
#define MUL_ADD(a, b, c) ((a) * (b) + (c))
#include "SplineKernelLanes.inl"
	}

#pragma clang attribute push(__attribute__((target("avx"))), apply_to = function)
	namespace Avx
	{
#define LANES 8
#define ESTIMATE_INV_SQRT _mm256_rsqrt_ps
#define MUL_ADD(a, b, c) ((a) * (b) + (c))
#include "SplineKernelLanes.inl"
	}
#pragma clang attribute pop

#pragma clang attribute push(__attribute__((target("avx2,fma"))), apply_to = function)
	namespace Avx2
	{
#define LANES 8
#define ESTIMATE_INV_SQRT _mm256_rsqrt_ps
#define MUL_ADD _mm256_fmadd_ps
#include "SplineKernelLanes.inl"
	}
#pragma clang attribute pop

#pragma clang attribute push(__attribute__((target("avx2,fma,avx512f,avx512vl"))), apply_to = function)
	namespace Avx512
	{
#define LANES 8
#define ESTIMATE_INV_SQRT _mm256_rsqrt14_ps
#define MUL_ADD _mm256_fmadd_ps
#include "SplineKernelLanes.inl"
	}
#pragma clang attribute pop
}

void GatherSplineSegments(const FSplineSampleRequest* Requests, FVector3f* StartPositions, FVector3f* StartTangents,
	FVector3f* EndPositions, FVector3f* EndTangents, float* SegmentAlphas, int32 Count)
{
	const int32 level = FPlatformMisc::GetProcessorLevel();
	const auto gather = level >= 5 ? Avx512::Gather : level >= 3 ? Avx2::Gather : level == 2 ? Avx::Gather : Sse::Gather;
	gather(Requests, {StartPositions, StartTangents, EndPositions, EndTangents, SegmentAlphas}, Count);
}

void EvaluateSplineFrames(FMatrix* OutFrames, const FVector3f* StartPositions, const FVector3f* StartTangents,
	const FVector3f* EndPositions, const FVector3f* EndTangents, const FTransform3f* Transforms, const float* SegmentAlphas,
	int32 Count)
{
	const int32 level = FPlatformMisc::GetProcessorLevel();
	const auto evaluate = level >= 5   ? Avx512::Evaluate
						  : level >= 3 ? Avx2::Evaluate
						  : level == 2 ? Avx::Evaluate
									   : Sse::Evaluate;
	evaluate(OutFrames, {StartPositions, StartTangents, EndPositions, EndTangents, Transforms, SegmentAlphas}, Count);
}
