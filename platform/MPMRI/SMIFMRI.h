#pragma once

class Logger;

// Sends commands to the management processor through its command channel, SMIF. MRI stands for managed resource
// interface. Call openMP() before the first command. If openMP() has succeeded, call closeMP() after the last command.
class SMIFMRI {
public:
    explicit SMIFMRI(Logger& logger);

    bool openMP(); // returns false on failure
    // Sends a command and writes the response to the buffer `response`. If the response is shorter than the buffer, the
    // rest of the buffer is filled with zeros. Returns false if the management processor doesn't respond.
    bool getResponse(unsigned short command, void* request, unsigned int requestLength, void* response,
                     unsigned int responseLength);
    void closeMP();
};
