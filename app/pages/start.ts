// The start page. What signs in and opens a workplace runs in its head.
import { install as cloudClient } from '../assets/cloud/client/client.ts'
import { install as lock } from '../assets/lock/lock.ts'
import { install as localSteps } from '../assets/start/local/local.ts'
import { install as placeSteps } from '../assets/start/place/place.ts'
import { install as start } from '../assets/start/start.ts'
import { install as themeButton } from '../assets/start/theme-button.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

toolkit()
cloudClient()
themeButton()
lock()
localSteps()
placeSteps()
start()
