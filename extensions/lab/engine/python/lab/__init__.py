"""What programs of the Lab ask the engine for: models, web pages, and what lies on the shelves.

    import lab
    lab.models.ask("ollama/llama3.2", "Spam or not? …")
    lab.web.fetch("https://site.test/prices", as_="table")
    pandas.read_csv(lab.shelf.data("sales"))
"""

from . import models, shelf, web
from ._channel import Refused
from ._rows import input, output

__all__ = ["Refused", "input", "models", "output", "shelf", "web"]
