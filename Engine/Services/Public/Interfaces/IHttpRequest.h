#pragma once

#include "Delegates/Delegate.h"
#include "Interfaces/IHttpResponse.h"
#include "Templates/SharedPointer.h"

class IHttpRequest;

using FHttpRequestPtr = TSharedPtr<IHttpRequest>;
using FHttpResponsePtr = TSharedPtr<IHttpResponse>;
/**
 * Called when a request has ended. The parameters are the request, its response, and whether there is a response. If there is none, the
 * second parameter is null.
 */
using FHttpRequestCompleteDelegate = TDelegate<void(FHttpRequestPtr, FHttpResponsePtr, bool)>;

/**
 * Request to a web server. Set its URL and other data, bind OnProcessRequestComplete, and call ProcessRequest.
 *
 * The request exists until it has ended, even without references. The bound function is always called, in a later frame on the game thread.
 */
class IHttpRequest
{
public:
	virtual ~IHttpRequest() = default;

	virtual void SetURL(const FString& url) = 0;
	virtual void SetVerb(const FString& verb) = 0;
	virtual void SetHeader(const FString& name, const FString& value) = 0;
	/** The content is sent as UTF-8. */
	virtual void SetContentAsString(const FString& content) = 0;
	virtual FHttpRequestCompleteDelegate& OnProcessRequestComplete() = 0;
	/** Sends the request. If it is invalid, returns false, and OnProcessRequestComplete is called without a response. */
	virtual bool ProcessRequest() = 0;

	virtual const FString& GetURL() const = 0;
	virtual const FString& GetVerb() const = 0;
	/** Returns an empty string if the header was not set. */
	virtual FString GetHeader(const FString& name) const = 0;
	virtual const FString& GetContentAsString() const = 0;
};
