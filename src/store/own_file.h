// Whether the file that a worker has open is still the one in its place. A synchronising program replaces it, and its disk may be
// away for a moment: a connection to the old one saves nothing more.
#pragma once

#include <QString>

#include <exception>

namespace reader::store {

class Connection;

// Belongs to the worker's thread.
class OwnFile {
public:
    // Before an opening: throws SqlError when the file was lost and isn't back yet. A new one in its place would pass for an
    // empty library.
    void awaitReturn();
    void opened(Connection& connection);
    // Whoever closes the file may take it away.
    void forget() { *this = {}; }

    // What a job failed with tells whether the file still answers.
    void look(const std::exception_ptr& failure);
    // Whether the file has to be opened anew.
    bool isLost();

private:
    struct Identity {
        quint64 disk = 0;
        quint64 number = 0;
        bool operator==(const Identity&) const = default;
    };
    // The file that lies there now; all zero when there is none.
    Identity found() const;

    QString m_path;
    Identity m_identity;
    bool m_isLost = false;
    // What lies there now may be another device's: the shelf has to show it.
    bool m_isOther = false;
};

}
