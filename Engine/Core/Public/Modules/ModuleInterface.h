#pragma once

#include "CoreTypes.h"

/** A module's life: made by its InitializeModule function, started on the game thread before any world exists. */
class ENGINE_API IModuleInterface
{
public:
	virtual ~IModuleInterface();

	virtual void StartupModule() {}
	virtual void PreUnloadCallback() {}
	virtual void PostLoadCallback() {}
	virtual void ShutdownModule() {}

	virtual bool SupportsDynamicReloading() { return true; }
	/** Whether ShutdownModule is called when the program exits. */
	virtual bool SupportsAutomaticShutdown() { return true; }
	virtual bool IsGameModule() const { return false; }
};

/** The base of modules that hold gameplay code. */
class FDefaultGameModuleImpl : public IModuleInterface
{
public:
	bool IsGameModule() const override { return true; }
};

class FDefaultModuleImpl : public IModuleInterface
{
};
