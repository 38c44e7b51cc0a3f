#pragma once

class Logger;

// SMIF, the command channel of the management processor. MRI stands for managed resource interface. Call closeMP()
// after the last command, but only if openMP() has succeeded.
class SMIFMRI {
public:
    explicit SMIFMRI(Logger& logger);

    bool openMP(); // returns false on failure
    // Sends a command and reads the response. The rest of the response buffer is filled with zeros. Returns false if
    // the management processor doesn't respond.
    bool getResponse(unsigned short command, void* request, unsigned int requestLength, void* response,
                     unsigned int responseLength);
    void closeMP();
};
