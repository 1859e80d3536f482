import { mkdirSync } from 'node:fs'
import { app } from 'electron'
import { iniciarCaja } from '../../principal/iniciarCaja.ts'
import { elegirPerfil } from '../elegirPerfil.ts'
import { CascaronElectron } from './CascaronElectron.ts'

// The shell is not ready before this module has run, and only until then can the folder be chosen. The register itself
// waits for the shell, so nothing here may wait for the register.
const { carpeta } = await elegirPerfil(app.getPath('userData'))
mkdirSync(carpeta, { recursive: true })
app.setPath('sessionData', carpeta)
iniciarCaja(new CascaronElectron(import.meta.dirname)).catch((causa: unknown) => {
  console.error('[caja]', causa)
  app.exit(1)
})
