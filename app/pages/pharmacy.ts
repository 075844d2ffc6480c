// The pharmacy page, in the order in which it comes together. A new subject adds its line to the subjects.
import { install as backups } from '../assets/cloud/backup/backup.ts'
import { install as liveLayers } from '../assets/cloud/live/live.ts'
import { install as syncProblems } from '../assets/cloud/problems/problems.ts'
import { install as docks } from '../assets/dock/dock.ts'
import { install as drugs } from '../assets/drugs/drugs.ts'
import { install as itemSearch } from '../assets/item-search/item-search.ts'
import { install as kit } from '../assets/kit.ts'
import { install as organisation } from '../assets/org/org.ts'
import { install as barcodes } from '../assets/pharmacy/barcodes/barcodes.ts'
import { install as book } from '../assets/pharmacy/book/book.ts'
import { install as branches } from '../assets/pharmacy/branches/branches.ts'
import { install as scope } from '../assets/pharmacy/branches/scope.ts'
import { install as filterBars } from '../assets/pharmacy/core/filter-bars.ts'
import { install as core } from '../assets/pharmacy/core/ph.ts'
import { followAddress } from '../assets/pharmacy/core/start.ts'
import { install as counter } from '../assets/pharmacy/counter/counter.ts'
import { install as counterPanels } from '../assets/pharmacy/counter/dock.ts'
import { install as customers } from '../assets/pharmacy/customers/customers.ts'
import { install as days } from '../assets/pharmacy/days/days.ts'
import { install as debts } from '../assets/pharmacy/debts/debts.ts'
import { install as thisDevice } from '../assets/pharmacy/device/device.ts'
import { install as identity } from '../assets/pharmacy/identity/identity.ts'
import { install as live } from '../assets/pharmacy/live/live.ts'
import { install as rights } from '../assets/pharmacy/rights/rights.ts'
import { install as settings } from '../assets/pharmacy/settings/settings.ts'
import { install as signIn } from '../assets/pharmacy/signin/sign-in.ts'
import { install as stock } from '../assets/pharmacy/stock/stock.ts'
import { install as tills } from '../assets/pharmacy/tills/tills.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

// What the models ask
toolkit()
liveLayers()
itemSearch()
drugs()
organisation()
identity()

// The frame, the models and the groups of the side bar
const model = core()

// The subjects, with their screens
branches(model)
signIn(model)
stock(model)
barcodes(model)
customers(model)
book(model)
days(model)
tills(model)
debts()
counter(model)
settings()
thisDevice()
syncProblems()
backups()

// Who may open what, known before anything is drawn, and which branches are in view
rights()
scope()

// What a person arranges on all of them
filterBars()
kit()
docks()
counterPanels()

// What the subjects share, bound to the other windows and PCs
live(model)
followAddress()
