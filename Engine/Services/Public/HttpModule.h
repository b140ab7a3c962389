#pragma once

#include "Interfaces/IHttpRequest.h"
#include "Templates/Function.h"

/**
 * Creates web requests.
 *
 * By default, all requests fail and nothing is sent. To allow requests, set [HTTP] bAllowRequests=True in Engine.ini.
 */
class ENGINE_API FHttpModule
{
public:
	static FHttpModule& Get();

	/** May be called anywhere, also before there is a world. */
	TSharedRef<IHttpRequest> CreateRequest();

	/** For tests: returns responses in place of web servers, or null for no response. Called on the game thread in the next frame. */
	using FResponder = TFunction<FHttpResponsePtr(const IHttpRequest&)>;
	void SetResponder(FResponder responder) { Responder = MoveTemp(responder); }
	const FResponder& GetResponder() const { return Responder; }
	static FHttpResponsePtr MakeResponse(int32 code, const FString& content);
	/** For tests: returns when every request is answered. The completion delegates are called in the next frame. */
	static void WaitForAnswers();

private:
	FResponder Responder;
};
