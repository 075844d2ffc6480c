// The cloud client on a workplace's page: loaded when the page is idle, or when somebody first needs it.
import { install as cloudClient } from '../assets/cloud/client/client.ts'

cloudClient()
