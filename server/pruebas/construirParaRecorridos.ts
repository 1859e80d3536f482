import { construirCliente } from '../../tools/construir.ts'
import { leerAjustes } from '../ajustes.ts'
import { leerOCrearClaves } from '../claves.ts'

// Builds the client of the journeys, with this installation's key. The whole run does it while the unit tests leave cores
// idle; the journeys' own server then finds it there.

const ajustes = leerAjustes(process.env)
const { publica } = await leerOCrearClaves(ajustes.carpetaDatos)
await construirCliente({ direccion: '', clavePublica: publica, destino: ajustes.carpetaCliente })
