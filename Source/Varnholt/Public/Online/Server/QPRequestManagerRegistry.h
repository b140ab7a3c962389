#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"
#include "Online/QPPrivilegeLevel.h"
#include "Templates/Function.h"

class FProperty;
class UFunction;

/** Describes a function that the server's interface calls when it receives a request. */
struct FQPRequestHandlerFunctionDefinition
{
	/** Returns true if callers with this privilege level can use the function. Higher levels do not include lower ones. */
	bool IsAllowedFor(EPrivilegeLevel level) const { return AllowedLevels & 1ull << uint8(level); }

	const UFunction* Function = nullptr;
	/** Name by which requests call the function. */
	FString Name;
	FString Description;
	/** One bit for each EPrivilegeLevel. */
	uint64 AllowedLevels = 0;
	/** In bytes. */
	uint64 MaxPayloadSize = 0;
};

/** Describes a function that sends a request to another server. */
struct FQPRequestEmitterFunctionDefinition
{
	const UFunction* Function = nullptr;
	double TimeoutSeconds = 0.0;
	FString Name;
	/** "GET" or "POST". */
	FString Verb;
	TArray<const FProperty*> Parameters;
};

/**
 * Lists the requests that a server can answer or send, with their functions. Game thread only.
 *
 * Modules register functions with a global FQPRequestIORegistrar. Authenticate the caller before a lookup. Lookups are slow, and strangers
 * could overload the server.
 */
class VARNHOLT_API FQPRequestManagerRegistry
{
public:
	using FRegistrationFunction =
		TFunction<void(TArray<FQPRequestHandlerFunctionDefinition>&, TArray<FQPRequestEmitterFunctionDefinition>&)>;

	static FQPRequestManagerRegistry& Get();

	void AddPendingRegistration(FRegistrationFunction registration) { PendingRegistrations.Add(MoveTemp(registration)); }
	/** Runs all registrations, including those of earlier calls, and updates the tables. */
	void ProcessPendingRegistrations();

	// Return false and leave out_definition unchanged if `function` is not registered.

	bool FindHandlerDefinitionForFunction(const UFunction* function, FQPRequestHandlerFunctionDefinition& out_definition);
	bool FindEmitterDefinitionForFunction(const UFunction* function, FQPRequestEmitterFunctionDefinition& out_definition);

private:
	TMap<const UFunction*, FQPRequestHandlerFunctionDefinition> HandlerDefinitions;
	TMap<const UFunction*, FQPRequestEmitterFunctionDefinition> EmitterDefinitions;
	TArray<FRegistrationFunction> PendingRegistrations;
};

/**
 * Registers request functions with FQPRequestManagerRegistry. Has to be a global object, so that this happens when the module is loaded.
 */
struct FQPRequestIORegistrar
{
	explicit FQPRequestIORegistrar(FQPRequestManagerRegistry::FRegistrationFunction registration)
	{
		FQPRequestManagerRegistry::Get().AddPendingRegistration(MoveTemp(registration));
	}
};
