#pragma once

#include "Player/QPServerCall.h"

/** Declares a `Server_` function of the cheat manager. Admins can use cheats at any distance, for any player, and while they are dead. */
#define QP_CHEAT_CALL(Function) QP_SERVER_CALL(UQPCheatManager, Function).ForAdmins().EvenDead().OnAnyPlayer().FromAfar()
