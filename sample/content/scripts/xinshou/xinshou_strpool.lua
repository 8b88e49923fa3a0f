village_texts = { gate = "the gate is open:", arrival = "appears", entered = "entered:" }
