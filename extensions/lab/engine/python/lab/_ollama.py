"""Programs know Ollama by its usual address. A run finds it at the one in OLLAMA_HOST."""

import os
import socket

USUAL = (("127.0.0.1", 11434), ("localhost", 11434))


def follow_host():
    """Has this process connect there when it means the usual address."""
    host, _, port = os.environ.get("OLLAMA_HOST", "").rpartition(":")
    if not host:
        return
    there = (host, int(port))

    def following(connect):
        return lambda self, address: connect(self, there if address in USUAL else address)

    socket.socket.connect = following(socket.socket.connect)
    socket.socket.connect_ex = following(socket.socket.connect_ex)
