import { construirCliente } from '../../tools/construir.ts'
import { leerOCrearClaves } from '../claves.ts'
import { ajustesDeRecorridos } from './ajustesDeRecorridos.ts'

// Builds the client of the journeys, with this installation's key. The whole run does it while the unit tests leave cores
// idle; the journeys' own server then finds it there.

const ajustes = ajustesDeRecorridos()
const { publica } = await leerOCrearClaves(ajustes.carpetaDatos)
await construirCliente({ direccion: '', clavePublica: publica, destino: ajustes.carpetaCliente })
