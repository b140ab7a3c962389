#pragma once

#include "CoreTypes.h"

/** Interface of a module. The module's InitializeModule function creates it. It is started on the game thread before any world exists. */
class ENGINE_API IModuleInterface
{
public:
	virtual ~IModuleInterface();

	virtual void StartupModule() {}
	virtual void PreUnloadCallback() {}
	virtual void PostLoadCallback() {}
	virtual void ShutdownModule() {}

	virtual bool SupportsDynamicReloading() { return true; }
	/** Returns true if ShutdownModule is called when the program exits. */
	virtual bool SupportsAutomaticShutdown() { return true; }
	virtual bool IsGameModule() const { return false; }
};

/** Base class of modules with gameplay code. */
class FDefaultGameModuleImpl : public IModuleInterface
{
public:
	bool IsGameModule() const override { return true; }
};

class FDefaultModuleImpl : public IModuleInterface
{
};
