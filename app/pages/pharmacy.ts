import { chosenLanguage, showLanguage } from '../assets/language.ts'

showLanguage(chosenLanguage())
