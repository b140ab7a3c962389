#pragma once

#include "Math/Vector2D.h"

/** 2x2 matrix for scale, rotation and shear. Vectors are row vectors. */
struct FMatrix2x2
{
	FVector2D TransformVector(const FVector2D& vector) const
	{
		return FVector2D(vector.X * M[0][0] + vector.Y * M[1][0], vector.X * M[0][1] + vector.Y * M[1][1]);
	}
	double GetDeterminant() const { return M[0][0] * M[1][1] - M[0][1] * M[1][0]; }
	/** The determinant must not be 0. */
	FMatrix2x2 Inverse() const
	{
		const double determinant = GetDeterminant();
		check(determinant != 0.);
		return {{{M[1][1] / determinant, -M[0][1] / determinant}, {-M[1][0] / determinant, M[0][0] / determinant}}};
	}
	bool operator==(const FMatrix2x2&) const = default;

	double M[2][2] = {{1., 0.}, {0., 1.}};
};

/** Transform from a widget's local space to the screen. */
struct FSlateRenderTransform
{
	FSlateRenderTransform() = default;
	explicit FSlateRenderTransform(const FVector2D& translation) : Translation(translation) {}
	FSlateRenderTransform(const FMatrix2x2& matrix, const FVector2D& translation) : Matrix(matrix), Translation(translation) {}
	FSlateRenderTransform(double scale, const FVector2D& translation)
		: Matrix{{{scale, 0.}, {0., scale}}}, Translation(translation)
	{
	}

	FVector2D TransformPoint(const FVector2D& point) const { return Matrix.TransformVector(point) + Translation; }
	/** Transforms a size or direction. The translation is ignored. */
	FVector2D TransformVector(const FVector2D& vector) const { return Matrix.TransformVector(vector); }
	const FMatrix2x2& GetMatrix() const { return Matrix; }
	const FVector2D& GetTranslation() const { return Translation; }
	bool operator==(const FSlateRenderTransform&) const = default;

private:
	FMatrix2x2 Matrix;
	FVector2D Translation = FVector2D::ZeroVector;
};

inline FVector2D TransformPoint(const FSlateRenderTransform& transform, const FVector2D& point)
{
	return transform.TransformPoint(point);
}
inline FVector2D TransformVector(const FSlateRenderTransform& transform, const FVector2D& vector)
{
	return transform.TransformVector(vector);
}
