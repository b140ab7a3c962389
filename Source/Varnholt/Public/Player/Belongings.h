#pragma once

#include "GameFramework/OnlineReplStructs.h"
#include "Player/QPClientIdentity.h"

// Compares player identities, to decide who may join, who gets which saved state, and who is an admin of a server. No other code compares
// identities.
//
// A player who leaves the game leaves a state on the server: the player state and the character. The player gets this state back when
// joining again. Somebody else may join under the same name meanwhile, from another computer. That player gets a new state.

enum class EClaim : uint8
{
	None,
	/**
	 * The client's identity matches the known one, but the ID of the computer does not. This proves nothing, because a client can claim any
	 * name and account.
	 */
	ByName,
	/** The ID of the player's computer matches, too. Only that computer and the servers that it has joined know the ID. */
	Owner,
};

/** @param login Account with which the player has logged in. It has priority over the accounts that the client claims. */
VARNHOLT_API EClaim JudgeClaim(const FClientIdentityInfo& who, const FUniqueNetIdRepl& login, const FClientIdentityInfo& known);

struct FComingPlayer
{
	FClientIdentityInfo Identity;
	FUniqueNetIdRepl Login;
	FString Name;
	/**
	 * True if the player plays on the server's computer. Such a player may take over a state by name alone, because the save file may come
	 * from another computer.
	 */
	bool IsHost = false;
};

/** A connected player, or the state of a player who has left. */
struct FKnownPlayer
{
	FClientIdentityInfo Identity;
	/**
	 * Identities that own the state, oldest first. Empty if only Identity owns the state. A player who takes over the state by name alone
	 * becomes an additional owner.
	 */
	TArray<FClientIdentityInfo> Owners;
	/** Name that other players see on the character. Empty without a character. */
	FString Name;
	bool IsAlive = false;
	bool IsHost = false;
	/** True if the name was already in use, because another player had left a state under this name. */
	bool HasBorrowedName = false;
};

enum class EMeeting : uint8
{
	/** Two different people. Both can play. */
	Strangers,
	/**
	 * The connected player is disconnected, and the new player joins. Either both are the same person, whose old connection is dead, or the
	 * connected player has only borrowed the new player's name or state.
	 */
	Replaces,
	/** The connected player is the host. The new player is refused. */
	IsHost,
	/** The person already plays on another computer. The new connection is refused. */
	PlaysElsewhere,
};

/** Decides what happens if a new player and a connected player may be the same person, because a person can only play once at a time. */
VARNHOLT_API EMeeting Meet(const FComingPlayer& who, const FKnownPlayer& present, const TArray<FKnownPlayer>& left);

struct FBelongings
{
	/** Index of the state that the player takes over, or INDEX_NONE for a new player. */
	int32 Index = INDEX_NONE;
	/** Identity that is stored for the player from now on. */
	FClientIdentityInfo Identity;
	/** Owners of the state after the player has taken it over. See FKnownPlayer::Owners. */
	TArray<FClientIdentityInfo> Owners;
	/** Indices of the person's other states, which are given up, because a person has only one character. */
	TArray<int32> Others;
	/** True if another player has left a state under this name, so that this player only borrows the name. */
	bool IsNameBorrowed = false;
	/** True if the player takes over the state of another player. Only happens to a host who plays without a login and has no state yet. */
	bool IsAnybodys = false;
	/** True if the state was found by name alone, without proof that it belongs to the player. */
	bool IsByName = false;
};

/** @param areNamesEnough   True if the host allows players to take over a state by name, for example from a new computer */
VARNHOLT_API FBelongings FindBelongings(const FComingPlayer& who, const TArray<FKnownPlayer>& left, bool areNamesEnough);
