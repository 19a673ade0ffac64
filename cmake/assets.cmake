# Pictures and sounds are made from their sources in assets/ by the tools built here.
