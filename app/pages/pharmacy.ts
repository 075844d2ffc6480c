// The pharmacy page.
import { install as docks } from '../assets/dock/dock.ts'
import { install as drugs } from '../assets/drugs/drugs.ts'
import { install as itemSearch } from '../assets/item-search/item-search.ts'
import { install as kit } from '../assets/kit.ts'
import { install as organisation } from '../assets/org/org.ts'
import { install as filterBars } from '../assets/pharmacy/core/filter-bars.ts'
import { frame, install as surroundings } from '../assets/pharmacy/core/frame.ts'
import { install as moneyFields } from '../assets/pharmacy/core/money-fields.ts'
import { install as people } from '../assets/pharmacy/core/people.ts'
import { install as shell } from '../assets/pharmacy/core/ph.ts'
import { followAddress, install as start } from '../assets/pharmacy/core/start.ts'
import { install as arrangeCounter } from '../assets/pharmacy/counter/arrange.ts'
import { install as counter } from '../assets/pharmacy/counter/counter.ts'
import { install as counterDock } from '../assets/pharmacy/counter/dock.ts'
import { install as counterKeys } from '../assets/pharmacy/counter/keys-dialog.ts'
import { install as labels } from '../assets/pharmacy/counter/labels.ts'
import { install as receipt } from '../assets/pharmacy/counter/receipt.ts'
import { install as debts } from '../assets/pharmacy/debts/debts.ts'
import { install as identity } from '../assets/pharmacy/identity/identity.ts'
import { install as stock } from '../assets/pharmacy/stock/stock.ts'
import { install as cash } from '../assets/pharmacy/tills/cash.ts'
import { install as shift } from '../assets/pharmacy/tills/open-shift.ts'
import { addSettingsScreen } from '../assets/settings/settings-screen.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

toolkit()
itemSearch()
drugs()
organisation()
identity()
frame()
shell()
start()
surroundings()
people()
moneyFields()

counter()
counterKeys()
receipt()
labels()
shift()
arrangeCounter()
stock()
cash()
debts()
addSettingsScreen('admin')
filterBars()

kit()
docks()
counterDock()
followAddress()
