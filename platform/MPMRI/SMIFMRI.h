#pragma once

class Logger;

// The command channel of the management processor. Only a successful openMP is followed by closeMP.
class SMIFMRI {
public:
    explicit SMIFMRI(Logger& logger);

    bool openMP();
    // Sends one command; the response is filled up to its length. False when the processor does not answer.
    bool getResponse(unsigned short command, void* request, unsigned int requestLength, void* response,
                     unsigned int responseLength);
    void closeMP();
};
