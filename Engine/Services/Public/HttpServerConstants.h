#pragma once

#include "CoreTypes.h"

enum class EHttpServerResponseCodes : uint16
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
	BadMethod = 405,
	Conflict = 409,
	TooManyRequests = 429,
	ServerError = 500,
	NotSupported = 501,
	ServiceUnavail = 503
};
