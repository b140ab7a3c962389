#pragma once

#include "Logging/LogVerbosity.h"
#include "Misc/StringFormat.h"

#include <initializer_list>

class FName;
class FString;

/**
 * Receiver of text lines. Examples are a player's console, a file, and the log itself.
 *
 * The log calls Serialize only on the game thread, unless CanBeUsedOnAnyThread returns true.
 */
class ENGINE_API FOutputDevice
{
public:
	FOutputDevice() = default;
	virtual ~FOutputDevice();
	FOutputDevice(const FOutputDevice&) = delete;
	FOutputDevice& operator=(const FOutputDevice&) = delete;

	virtual void Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category) = 0;
	virtual void Flush() {}
	/** Returns true if any thread may call Serialize. The log never makes two calls at the same time. */
	virtual bool CanBeUsedOnAnyThread() const { return false; }

	void Log(const TCHAR* text);
	void Log(const FString& text);
	/** Writes a printf-style line. By default, the line has the verbosity Log and no category. */
	template <typename... Args>
	void Logf(const TCHAR* format, Args... args)
	{
		Write(nullptr, ELogVerbosity::Log, format, {args...});
	}
	template <typename... Args>
	void Logf(ELogVerbosity::Type verbosity, const TCHAR* format, Args... args)
	{
		Write(nullptr, verbosity, format, {args...});
	}
	template <typename... Args>
	void CategorizedLogf(const FName& category, ELogVerbosity::Type verbosity, const TCHAR* format, Args... args)
	{
		Write(&category, verbosity, format, {args...});
	}

private:
	void Write(const FName* category, ELogVerbosity::Type verbosity, const TCHAR* format,
		std::initializer_list<FFormatArgument> arguments);
};
