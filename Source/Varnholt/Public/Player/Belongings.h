#pragma once

#include "GameFramework/OnlineReplStructs.h"
#include "Player/QPClientIdentity.h"

// Whose things these are: who may come in, who gets what somebody left, and who administers a server. Nobody else compares
// identities.

enum class EClaim : uint8
{
	None,
	/** They say so. Anybody can give any name, and claim any account. */
	ByName,
	/** They also come from the same machine. Its number is known to itself and to its servers alone. */
	Owner,
};

/** @param login   the account of the connection, which counts more than those that somebody claims besides */
VARNHOLT_API EClaim JudgeClaim(const FClientIdentityInfo& who, const FUniqueNetIdRepl& login, const FClientIdentityInfo& known);

struct FComingPlayer
{
	FClientIdentityInfo Identity;
	FUniqueNetIdRepl Login;
	FString Name;
	/** They sit at the server's own machine. So they have the save, too, and may have brought it from another one. */
	bool IsHost = false;
};

/** Somebody who plays, or what they left. */
struct FKnownPlayer
{
	FClientIdentityInfo Identity;
	/** Whose it is, once a name was enough for somebody to take it up: whoever had it first comes first. Empty: only theirs. */
	TArray<FClientIdentityInfo> Owners;
	/** By which others know their body. Empty without one. */
	FString Name;
	bool IsAlive = false;
	bool IsHost = false;
	/** Somebody else had left things under that name before. */
	bool HasBorrowedName = false;
};

enum class EMeeting : uint8
{
	/** Both can play. */
	Strangers,
	/** Who plays makes room for who comes: it is the same person, whose line is dead, or somebody who has to give way. */
	Replaces,
	/** Refused. */
	IsHost,
	/** Refused. */
	PlaysElsewhere,
};

/** One person plays once. */
VARNHOLT_API EMeeting Meet(const FComingPlayer& who, const FKnownPlayer& present, const TArray<FKnownPlayer>& left);

struct FBelongings
{
	/** What they take up, of all that was left. INDEX_NONE: they begin anew. */
	int32 Index = INDEX_NONE;
	/** As whom they are known from now on. */
	FClientIdentityInfo Identity;
	/** Whose it is besides, as above. */
	TArray<FClientIdentityInfo> Owners;
	/** What else was theirs, and is nobody's any more: a person has one body. */
	TArray<int32> Others;
	/** What is there under their name waits for somebody else. */
	bool IsNameBorrowed = false;
	/** It was never theirs: they play without a login, and could not say who they are. */
	bool IsAnybodys = false;
	/** Nothing but a name says that it is theirs. */
	bool IsByName = false;
};

/** @param areNamesEnough   the host wants to help those who have a new machine */
VARNHOLT_API FBelongings FindBelongings(const FComingPlayer& who, const TArray<FKnownPlayer>& left, bool areNamesEnough);
