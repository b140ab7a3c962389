#pragma once

#include "CollisionQueryParams.h"
#include "CollisionShape.h"
#include "Math/Vector.h"
#include "Misc/Optional.h"

class AQPCharacterPlayer;
class FSamplePitfalls;
class UWorld;
struct FHitResult;

/** Place where a player can stand or swim. */
struct FSampleGround
{
	/** Location of the shape that stands for the player. */
	FVector Location = FVector::ZeroVector;
	/** True on a belt, which carries players away. */
	bool IsBelt = false;
	/** True if the player has to jump to get there. */
	bool IsHigh = false;
	/** True in deep water. */
	bool IsWet = false;
	/** True on top of a high wall or beam, where the player would have to balance. */
	bool IsNarrow = false;
	/** True if the player has dropped there from a height that is too high to jump back. */
	bool IsDeep = false;
	/** Last place before the first drop on the way there. Unset if the player does not drop. */
	TOptional<FVector> Edge;
	/** True at the player's own location. */
	bool IsStart = false;
	/** True at the player's own location if only the edge of something supports the player, for example after a jump onto a floor. */
	bool IsOnEdge = false;
};

/** What a search for a path assumes about the player. */
struct FSampleManner
{
	/** Length of a step, in cm. The search checks the ground every 50 cm anyway. */
	double Stride = 50.;
	/** Distance that the player keeps from walls. Negative if the player touches one. */
	float Margin = 4.f;
	bool IsCrouching = false;
	/** False to find only ways without jumps onto floors. */
	bool CanJumpOntoFloors = true;
	/** True to ignore people and vehicles. Used to find out whether only they are in the way. */
	bool IsThroughOthers = false;
};

/**
 * Checks where a player can get from one place to the next.
 *
 * - **Players walk** onto everything that is low enough to step on. They do not climb edges that only their side touches, because there they
 *   would get stuck.
 * - **Players drop** from edges if the fall does not hurt. They walk slowly over an edge if it is deeper behind the place below.
 * - **Players jump** onto floors and belts that are too high to step on. They do not jump onto machines, vehicles, walls and railings, because
 *   nobody expects that.
 * - **After a jump, and after a drop from a belt,** players cannot stop at once. So there must be no deep fall behind that place either.
 * - **Belts** carry players away, so players only cross them. From a belt, they do not climb onto machines.
 * - **High walls and beams** are too narrow to walk on. Only players who are on one already can follow it.
 * - **Players who fly** stay at their height.
 *
 * FSamplePitfalls adds water, doors, ladders and portals. The search (SampleWay.cpp) decides which of these ways are worth the effort.
 */
class FSampleSurroundings
{
public:
	/** @param pitfalls   has to exist as long as this object */
	FSampleSurroundings(const AQPCharacterPlayer& body, const FSamplePitfalls& pitfalls, const FSampleManner& manner);

	/** Returns the ground at the player's own location. */
	FSampleGround GetStart() const;
	/** Walks straight to the location, whose height does not matter. Returns nothing if the player cannot get there. */
	TOptional<FSampleGround> Follow(const FSampleGround& from, const FVector& end) const;
	/** Returns true if the player can walk straight to this place, without additional effort. */
	bool IsWayFree(const FSampleGround& place) const;
	/** Returns the first edge on the straight way to this location if players who run over it could be hurt by a deeper fall. */
	TOptional<FVector> FindSteepEdge(const FVector& end) const;
	/** Returns true if something is in the way of the shape that stands for the player. */
	bool IsBlocked(const FVector& location) const;
	/**
	 * Returns true if a player who jumps or drops there, and runs on in this direction, is not hurt by a fall. A wall ends the run, but
	 * not a low railing. Also checks the directions beside it, because players cannot steer exactly in the air.
	 *
	 * @param start   location of the shape at the highest point of the player's path
	 */
	bool HasRunOut(const FVector& start, const FVector& direction, double length) const;
	/** Returns the location of the player's eyes if the shape is at this location. */
	FVector GetEyes(const FVector& location) const { return FVector(location.X, location.Y, Eyes + location.Z - Start.Z); }

	const bool IsSwimming;

private:
	/** Moves `ground` to a location beside it. Returns false if the player cannot get there, or would be hurt by the fall. */
	bool MakeStep(FSampleGround& ground, const FVector& location) const;
	/** The shape is lowered from the current height until it rests on something, as the player's feet would. */
	bool Walk(FSampleGround& ground, const FVector& location) const;
	/** Like Walk, but onto a floor or belt that is too high to step on. */
	bool Jump(FSampleGround& ground, const FVector& location) const;

	/** Lowers a shape by `depth`. Returns false if it hits nothing. */
	bool Sweep(FHitResult& outHit, const FCollisionShape& shape, const FVector& start, double depth) const;
	/** Finds the ground below the center of the shape, if it is not deeper below the feet than `deepestFall`. */
	bool FindGround(FHitResult& outHit, const FVector& location, double deepestFall) const;
	/** Returns true if there is an abyss on both sides of a player who stands there. */
	bool IsNarrow(const FVector& location) const;
	/** Returns the height of the shape's center above the player's feet. */
	double GetHeight() const { return Shape.GetCapsuleHalfHeight() + HighestStep; }

	const bool IsCrouching;
	const bool CanJumpOntoFloors;
	const bool IsFlying;
	const FSamplePitfalls& Pitfalls;
	const UWorld& World;
	/** Height of the player's eyes in the world. */
	const double Eyes;
	const FCollisionQueryParams& Params;
	FCollisionResponseParams Response;
	/** The upper part of the player's capsule. Its lower end is above everything that the player can step onto. */
	FCollisionShape Shape;
	/** Like Shape, but narrower. */
	FCollisionShape Slim;
	/** Height of the shape above the feet. */
	double HighestStep;
	/** Height of the highest edge onto which a player can jump. */
	double HighestJump;
	/** Height from which the player can fall without being hurt, even if it is half a step more. */
	double DeepestFall = 0.;
	/** Location of the shape at the player's own location. */
	FVector Start;
};
