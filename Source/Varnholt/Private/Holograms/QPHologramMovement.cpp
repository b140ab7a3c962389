#include "BuildGun/QPBuildGunStateBuild.h"
#include "Engine/HitResult.h"
#include "Holograms/QPHologram.h"
#include "VarnholtLog.h"

// Rotation, locking and nudging by the player

/** Wraps an angle into the range from -180 to 180 degrees. */
template <typename T>
static T UnwindDegrees(T degrees)
{
	return degrees > 180 ? degrees - 360 : degrees < -180 ? degrees + 360 : degrees;
}

void AQPHologram::Scroll(int32 delta)
{
	constexpr int32 DefaultStep = 10;
	ScrollRotate(delta, DefaultStep);
	UE_LOG(LogHologram, Log, TEXT("%s::Scroll, delta is '%i', rotate value is '%i'."), *GetName(), delta, mScrollRotation);
}

void AQPHologram::ScrollRotate(int32 delta, int32 step)
{
	if (mIsHologramLocked)
	{
		return;
	}
	const int32 ownStep = GetRotationStep();
	check(ownStep >= 1 || step > 0);
	// The delta may come from a client, so the modulo avoids an overflow. 360 rotation steps always make full turns.
	const int32 degrees = delta % 360 * (ownStep >= 1 ? ownStep : step);
	if (ScrollPart(degrees))
	{
		return;
	}
	if (ownStep < 1)
	{
		const int32 rest = mScrollRotation % step;
		mScrollRotation += rest > step - rest ? step - rest : -rest;
	}
	mScrollRotation = UnwindDegrees((degrees + mScrollRotation) % 360);
}

void AQPHologram::SetScrollRotateValue(int32 value)
{
	mScrollRotation = value;
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child))
		{
			child->SetScrollRotateValue(value);
		}
	}
}

float AQPHologram::ApplyScrollRotationTo(float baseRotation, bool onlyScrollAligned) const
{
	const float step = float(FMath::Max(GetRotationStep(), 1));
	const float offset = baseRotation - FMath::FloorToFloat(baseRotation / step) * step;
	const float rotation = mScrollRotation + (onlyScrollAligned ? 0.f : baseRotation);
	return UnwindDegrees(FMath::FloorToFloat((rotation - offset) / step + 0.5f) * step + offset);
}

void AQPHologram::UpdateRotationValuesFromTransform()
{
	mScrollRotation = FMath::RoundToInt(GetActorForwardVector().Rotation().Yaw);
}

// Locking the position of the preview

void AQPHologram::LockHologramPosition(bool lock)
{
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child))
		{
			child->LockHologramPosition(lock);
		}
	}
	if (mIsHologramLocked == lock || (lock && !CanLockHologram()))
	{
		return;
	}
	mIsHologramLocked = lock;
	if (lock)
	{
		mHologramLockLocation = GetActorLocation();
		mHologramNudgeOffset = FVector::ZeroVector;
	}
	if (UQPBuildGunStateBuild* const state = GetBuildState())
	{
		state->OnHologramLockStateChanged(this, lock);
	}
}

void AQPHologram::SetHologramNudgeLocation()
{
	SetActorLocation(mHologramLockLocation + mHologramNudgeOffset);
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child))
		{
			child->SetHologramNudgeLocation();
		}
	}
	OnHologramTransformUpdated();
}

// Moving a locked preview in small steps (nudging)

float AQPHologram::GetNudgeDistance() const
{
	return mSnapToGuideLines ? mDefaultNudgeDistance / 2 : mDefaultNudgeDistance;
}

FVector AQPHologram::GetMaxNudgeDistance() const
{
	TArray<const FQPClearanceData*> clearance;
	GetClearanceData(clearance);
	const FVector halfSize = clearance.IsEmpty() ? FVector::ZeroVector : clearance[0]->ClearanceBox.GetExtent();
	return halfSize.ComponentMax(FVector(mMaxNudgeDistance));
}

FTransform AQPHologram::GetNudgeSpaceTransform() const
{
	return GetActorTransform();
}

void AQPHologram::SetNudgeOffset(const FVector& NewNudgeOffset)
{
	if (CanNudgeHologram())
	{
		mHologramNudgeOffset = NewNudgeOffset;
		if (UQPBuildGunStateBuild* const state = GetBuildState())
		{
			state->OnHologramNudgeOffsetChanged(this, NewNudgeOffset);
		}
	}
}

ENudgeFailReason AQPHologram::AddNudgeOffset(const FVector& Offset)
{
	const double step = GetNudgeDistance();
	const FQuat space = GetNudgeSpaceTransform().GetRotation();
	const FVector limits = GetMaxNudgeDistance();
	const FVector current = space.UnrotateVector(mHologramNudgeOffset);
	FVector delta = space.UnrotateVector(Offset);
	bool isLimited = false;
	for (int32 axis = 0; axis < 3; ++axis)
	{
		delta[axis] = FMath::GridSnap(delta[axis], step);
		if (FMath::Abs(delta[axis] + current[axis]) > FMath::GridSnap(limits[axis], step))
		{
			delta[axis] = 0;
			isLimited = true;
		}
	}
	if (isLimited && delta.SizeSquared() <= 1)
	{
		return ENudgeFailReason::NFR_ExceedMaxDistance;
	}
	SetNudgeOffset(mHologramNudgeOffset + space.RotateVector(delta));
	return ENudgeFailReason::NFR_Success;
}

FVector AQPHologram::GetNudgeStep(const FTransform& space, const FVector& worldDirection) const
{
	const FVector direction = worldDirection.GetSafeNormal2D();
	const FVector forward = space.GetUnitAxis(EAxis::X);
	const FVector right = space.GetUnitAxis(EAxis::Y);
	const float alongForward = float(forward | direction);
	const float alongRight = float(right | direction);
	return FMath::Abs(alongForward) >= FMath::Abs(alongRight) ? forward * FMath::Sign(alongForward) * GetNudgeDistance()
															  : right * FMath::Sign(alongRight) * GetNudgeDistance();
}

ENudgeFailReason AQPHologram::NudgeTowardsWorldDirection(const FVector& Direction)
{
	return AddNudgeOffset(GetNudgeStep(GetActorTransform(), Direction));
}

ENudgeFailReason AQPHologram::NudgeHologram(const FVector& NudgeInput, const FHitResult& HitResult)
{
	const FVector view = HitResult.TraceEnd - HitResult.TraceStart;
	return NudgeTowardsWorldDirection(view * NudgeInput.X + (FVector::UpVector ^ view) * NudgeInput.Y);
}
