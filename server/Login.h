// Handles the connections on which clients log in. A client sends its device id and the password, and gets
// the address of the gate and a key for it.
//
// All clients share one short password. To slow down guessing, replies take longer after each wrong attempt.
// Attempts count by device for existing accounts, and by IP address for new ones.
#pragma once

#include "protocol/Limits.h"
#include "protocol/messages/AccountMessages.h"

#include <map>

class Line;
class Server;

class Login {
public:
    explicit Login(Server& of) : server(of) {}

    std::shared_ptr<Line> MakeLine();
    void AnswerDue();     // replies to clients whose delay is over
    void ForgetGuesses(); // drops entries of `guesses` that are no longer needed

private:
    class Caller;
    struct Guesses {
        int wrong = 0;
        double nextAt = 0; // when the next attempt is checked
        Allowance newAccounts = Limits::NewAccounts, logins = Limits::Logins;
    };

    std::optional<double> TakeTurn(const std::string& guesser);
    bool MayLogIn(const Caller& caller);
    void Check(Caller& caller);

    Server& server;
    std::unordered_map<std::string, Guesses> guesses; // by device if it has an account, else by IP address
    std::multimap<double, std::weak_ptr<Caller>> waiting;
};
