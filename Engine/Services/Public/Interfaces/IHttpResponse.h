#pragma once

#include "CoreTypes.h"

class FString;

class IHttpResponse
{
public:
	virtual ~IHttpResponse() = default;

	virtual int32 GetResponseCode() const = 0;
	virtual FString GetContentAsString() const = 0;
};

namespace EHttpResponseCodes
{
	enum Type
	{
		Unknown = 0,
		Ok = 200,
		Created = 201,
		Accepted = 202,
		NoContent = 204,
		BadRequest = 400,
		Denied = 401,
		Forbidden = 403,
		NotFound = 404,
		TooManyRequests = 429,
		ServerError = 500,
		ServiceUnavail = 503
	};

	inline bool IsOk(int32 code)
	{
		return code >= 200 && code < 300;
	}
}
