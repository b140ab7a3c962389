#pragma once

#include "Interfaces/IHttpRequest.h"
#include "Templates/Function.h"

/**
 * Creates requests to web servers.
 *
 * By default, nothing is sent and every request fails. To allow requests, set bAllowRequests=True in the section [HTTP] of Engine.ini.
 */
class ENGINE_API FHttpModule
{
public:
	static FHttpModule& Get();

	/** May be called at any time, even before a world exists. */
	TSharedRef<IHttpRequest> CreateRequest();

	/**
	 * Replaces the web server in tests. Returns the response to a request, or null for none. Called on the game thread, one frame after the
	 * request.
	 */
	using FResponder = TFunction<FHttpResponsePtr(const IHttpRequest&)>;
	void SetResponder(FResponder responder) { Responder = MoveTemp(responder); }
	const FResponder& GetResponder() const { return Responder; }
	static FHttpResponsePtr MakeResponse(int32 code, const FString& content);
	/** Waits until all requests are finished. Used by tests. The completion delegates are called in the next frame. */
	static void WaitForAnswers();

private:
	FResponder Responder;
};
