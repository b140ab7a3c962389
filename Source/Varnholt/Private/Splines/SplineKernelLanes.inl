// Evaluates LANES samples at the same time. SplineKernels.cpp includes this file once for each instruction set, and defines the number of
// lanes, the estimate of 1 / sqrt(x) and the multiply-add before.

// Selects elements from a (0 to 3) and b (4 to 7), in the same way for each group of four lanes.
#if LANES == 4
using FLanes = __m128;
	#define SHUFFLE(a, b, i, j, k, l) __builtin_shufflevector(a, b, i, j, k, l)
#else
using FLanes = __m256;
	#define PICK(i) ((i) < 4 ? (i) : (i) + 4)
	#define SHUFFLE(a, b, i, j, k, l)                                                                                            \
		__builtin_shufflevector(a, b, PICK(i), PICK(j), PICK(k), PICK(l), PICK(i) + 4, PICK(j) + 4, PICK(k) + 4, PICK(l) + 4)
#endif

struct FVectorLanes
{
	FLanes X, Y, Z;
};

/** Transposes a block of 4x4 floats. With eight lanes, the first and the last four lanes are separate blocks. */
static inline void Transpose(FLanes rows[4])
{
	const FLanes lowA = SHUFFLE(rows[0], rows[1], 0, 4, 1, 5);
	const FLanes lowB = SHUFFLE(rows[2], rows[3], 0, 4, 1, 5);
	const FLanes highA = SHUFFLE(rows[0], rows[1], 2, 6, 3, 7);
	const FLanes highB = SHUFFLE(rows[2], rows[3], 2, 6, 3, 7);
	rows[0] = SHUFFLE(lowA, lowB, 0, 1, 4, 5);
	rows[1] = SHUFFLE(lowA, lowB, 2, 3, 6, 7);
	rows[2] = SHUFFLE(highA, highB, 0, 1, 4, 5);
	rows[3] = SHUFFLE(highA, highB, 2, 3, 6, 7);
}

/**
 * Loads the first four floats of several elements, one element per lane. out_lanes[0] receives the first float of each element. `stride` is
 * the element size in floats.
 */
static inline void LoadFour(const float* first, int32 stride, FLanes out_lanes[4])
{
	for (int32 row = 0; row < 4; ++row)
	{
#if LANES == 4
		out_lanes[row] = _mm_loadu_ps(first + row * stride);
#else
		out_lanes[row] = _mm256_insertf128_ps(
			_mm256_castps128_ps256(_mm_loadu_ps(first + row * stride)), _mm_loadu_ps(first + (row + 4) * stride), 1);
#endif
	}
	Transpose(out_lanes);
}

/** Loads one vector for each lane. Also reads one float beyond the last vector. */
static inline FVectorLanes LoadVectors(const FVector3f* first)
{
	FLanes lanes[4];
	LoadFour(&first->X, 3, lanes);
	return {lanes[0], lanes[1], lanes[2]};
}

static inline FVectorLanes Cross(const FVectorLanes& a, const FVectorLanes& b)
{
	return {a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X};
}

/** Leaves vectors unchanged that are too short to have a direction. */
static inline FVectorLanes Normalize(const FVectorLanes& v)
{
	constexpr float ShortestSquared = 1.e-8f;
	const FLanes one = FLanes{} + 1.f;
	const FLanes squared = MUL_ADD(v.X, v.X, MUL_ADD(v.Y, v.Y, v.Z * v.Z));
	FLanes scale = ESTIMATE_INV_SQRT(squared);
	for (int32 step = 0; step < 2; ++step)
	{
		scale = MUL_ADD(scale, 0.5f - 0.5f * squared * scale * scale, scale);
	}
	scale = squared > ShortestSquared ? scale : one;
	return {v.X * scale, v.Y * scale, v.Z * scale};
}

/** Writes the same row of several matrices, one matrix for each lane. `first` points to the first matrix. */
static inline void StoreRow(FMatrix* first, int32 row, const FVectorLanes& v, float last)
{
	FLanes rows[4] = {v.X, v.Y, v.Z, FLanes{} + last};
	Transpose(rows);
	for (int32 element = 0; element < 4; ++element)
	{
#if LANES == 4
		_mm_storeu_pd(first[element].M[row], _mm_cvtps_pd(rows[element]));
		_mm_storeu_pd(first[element].M[row] + 2, _mm_cvtps_pd(_mm_movehl_ps(rows[element], rows[element])));
#else
		_mm256_storeu_pd(first[element].M[row], _mm256_cvtps_pd(_mm256_castps256_ps128(rows[element])));
		_mm256_storeu_pd(first[element + 4].M[row], _mm256_cvtps_pd(_mm256_extractf128_ps(rows[element], 1)));
#endif
	}
}

/** Calculates one matrix for each lane. Reads one float too many, so the memory after each array has to be readable. */
static inline void EvaluateGroup(FMatrix* frames, const FFrameSources& from, int32 index)
{
	const FVectorLanes p0 = LoadVectors(from.StartPositions + index);
	const FVectorLanes t0 = LoadVectors(from.StartTangents + index);
	const FVectorLanes p1 = LoadVectors(from.EndPositions + index);
	const FVectorLanes t1 = LoadVectors(from.EndTangents + index);
	FLanes t;
	__builtin_memcpy(&t, from.SegmentAlphas + index, sizeof(t));

	const FLanes tt = t * t;
	const FLanes ttt = tt * t;
	const FLanes h01 = 3.f * tt - 2.f * ttt;
	const FLanes h00 = 1.f - h01;
	const FLanes h11 = ttt - tt;
	const FLanes h10 = h11 - tt + t;
	// Derivatives of these weights
	const FLanes d01 = 6.f * t - 6.f * tt;
	const FLanes d11 = 3.f * tt - 2.f * t;
	const FLanes d10 = d11 - 2.f * t + 1.f;
#define BLEND(axis) MUL_ADD(h00, p0.axis, MUL_ADD(h10, t0.axis, MUL_ADD(h01, p1.axis, h11* t1.axis)))
#define SLOPE(axis) MUL_ADD(d01, p1.axis - p0.axis, MUL_ADD(d10, t0.axis, d11 * t1.axis))
	const FVectorLanes position = {BLEND(X), BLEND(Y), BLEND(Z)};
	const FVectorLanes x = Normalize({SLOPE(X), SLOPE(Y), SLOPE(Z)});
#undef BLEND
#undef SLOPE
	// Same result as Cross(up, x), even for NaN or infinity. Therefore, the terms with 0 must stay.
	const FVectorLanes y = Normalize({0.f * x.Z - x.Y, x.X - 0.f * x.Z, 0.f * x.Y - 0.f * x.X});
	StoreRow(frames, 0, x, 0.f);
	StoreRow(frames, 1, y, 0.f);
	StoreRow(frames, 2, Normalize(Cross(x, y)), 0.f);

	// A transform consists of ten floats: rotation, translation and scale.
	constexpr int32 Stride = sizeof(FTransform3f) / sizeof(float);
	static_assert(Stride == 10);
	const float* const transforms = reinterpret_cast<const float*>(from.Transforms + index);
	FLanes rotation[4];
	FLanes translation[4];
	FLanes scale[4];
	LoadFour(transforms, Stride, rotation);
	LoadFour(transforms + 4, Stride, translation);
	LoadFour(transforms + 6, Stride, scale);
	const FVectorLanes scaled = {position.X * scale[1], position.Y * scale[2], position.Z * scale[3]};
	const FVectorLanes axis = {rotation[0], rotation[1], rotation[2]};
	FVectorLanes turn = Cross(axis, scaled);
	turn = {turn.X + turn.X, turn.Y + turn.Y, turn.Z + turn.Z};
	const FVectorLanes rest = Cross(axis, turn);
	StoreRow(frames, 3,
		{translation[0] + MUL_ADD(rotation[3], turn.X, scaled.X + rest.X),
			translation[1] + MUL_ADD(rotation[3], turn.Y, scaled.Y + rest.Y),
			translation[2] + MUL_ADD(rotation[3], turn.Z, scaled.Z + rest.Z)},
		1.f);
}

static void Evaluate(FMatrix* frames, const FFrameSources& from, int32 count)
{
	int32 index = 0;
	for (; index + LANES < count; index += LANES)
	{
		EvaluateGroup(frames + index, from, index);
	}
	if (index >= count)
	{
		return;
	}
	// The last group is evaluated in a padded copy, so that nothing beyond the arrays is read or written.
	const size_t rest = count - index;
	float vectors[4][LANES * 3 + 1] = {};
	float alphas[LANES] = {};
	float transforms[LANES * 10] = {};
	FMatrix results[LANES];
	__builtin_memcpy(vectors[0], from.StartPositions + index, rest * sizeof(FVector3f));
	__builtin_memcpy(vectors[1], from.StartTangents + index, rest * sizeof(FVector3f));
	__builtin_memcpy(vectors[2], from.EndPositions + index, rest * sizeof(FVector3f));
	__builtin_memcpy(vectors[3], from.EndTangents + index, rest * sizeof(FVector3f));
	__builtin_memcpy(alphas, from.SegmentAlphas + index, rest * sizeof(float));
	__builtin_memcpy(transforms, from.Transforms + index, rest * sizeof(FTransform3f));
	EvaluateGroup(results,
		{reinterpret_cast<const FVector3f*>(vectors[0]), reinterpret_cast<const FVector3f*>(vectors[1]),
			reinterpret_cast<const FVector3f*>(vectors[2]), reinterpret_cast<const FVector3f*>(vectors[3]),
			reinterpret_cast<const FTransform3f*>(transforms), alphas},
		0);
	__builtin_memcpy(frames + index, results, rest * sizeof(FMatrix));
}

/** Finds the last key that is not greater than the input, otherwise the first key. Avoids branches for speed. */
template <typename Key>
static inline void FindKeys(
	const Key* const keys[LANES], const int32 counts[LANES], const float inputs[LANES], int32 out_low[LANES])
{
	int32 high[LANES];
	for (int32 lane = 0; lane < LANES; ++lane)
	{
		out_low[lane] = 0;
		high[lane] = counts[lane];
	}
	for (bool isMore = true; isMore;)
	{
		isMore = false;
		for (int32 lane = 0; lane < LANES; ++lane)
		{
			const int32 middle = (out_low[lane] + high[lane]) / 2;
			const bool isBelow = keys[lane][middle].InVal <= inputs[lane];
			const bool isSearching = high[lane] - out_low[lane] > 1;
			out_low[lane] = (isSearching & isBelow) ? middle : out_low[lane];
			high[lane] = (isSearching & !isBelow) ? middle : high[lane];
			isMore |= high[lane] - out_low[lane] > 1;
		}
	}
}

static void Gather(const FSplineSampleRequest* requests, const FSegmentArrays& to, int32 count)
{
	for (int32 index = 0; index < count; index += LANES)
	{
		const FSplineReparamKey* reparamKeys[LANES];
		const FSplinePositionKey* positionKeys[LANES];
		int32 numReparamKeys[LANES];
		int32 numPositionKeys[LANES];
		float inputs[LANES];
		const int32 last = count - 1 - index;
		for (int32 lane = 0; lane < LANES; ++lane)
		{
			const FSplineSampleRequest& request = requests[index + (lane < last ? lane : last)];
			reparamKeys[lane] = request.ReparamKeys;
			positionKeys[lane] = request.PositionKeys;
			numReparamKeys[lane] = request.NumReparamKeys;
			numPositionKeys[lane] = request.NumPositionKeys;
			inputs[lane] = request.SampleInput;
		}
		int32 rows[LANES];
		FindKeys(reparamKeys, numReparamKeys, inputs, rows);
		float curveKeys[LANES];
		for (int32 lane = 0; lane < LANES; ++lane)
		{
			const FSplineReparamKey& row = reparamKeys[lane][rows[lane]];
			curveKeys[lane] = row.OutVal;
			if (rows[lane] + 1 < numReparamKeys[lane] && inputs[lane] > row.InVal)
			{
				const FSplineReparamKey& next = reparamKeys[lane][rows[lane] + 1];
				curveKeys[lane] += (next.OutVal - row.OutVal) * ((inputs[lane] - row.InVal) / (next.InVal - row.InVal));
			}
		}
		int32 points[LANES];
		FindKeys(positionKeys, numPositionKeys, curveKeys, points);
		for (int32 lane = 0; lane < LANES && lane <= last; ++lane)
		{
			const FSplinePositionKey& start = positionKeys[lane][points[lane]];
			const FSplinePositionKey& end = positionKeys[lane][points[lane] + (points[lane] + 1 < numPositionKeys[lane])];
			to.StartPositions[index + lane] = FVector3f(start.OutVal);
			to.StartTangents[index + lane] = FVector3f(start.LeaveTangent);
			to.EndPositions[index + lane] = FVector3f(end.OutVal);
			to.EndTangents[index + lane] = FVector3f(end.ArriveTangent);
			to.SegmentAlphas[index + lane] = curveKeys[lane] - __builtin_floorf(curveKeys[lane]);
		}
	}
}

#undef SHUFFLE
#undef PICK
#undef LANES
#undef ESTIMATE_INV_SQRT
#undef MUL_ADD
