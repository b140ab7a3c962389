#pragma once

class UUserWidget;

/**
 * Lets the player choose in the widget's part `Players` who may join. In the main menu that holds for new games, in a game at once:
 * where that needs another session, the game is saved and goes on in a new one. Guests have no such choice.
 */
void OfferSessions(UUserWidget& menu);
