import { leerAjustes } from '../../../ajustes.ts'
import { abrirServidor } from '../../../servidor.ts'

// A server in a process of its own, to be killed.
const { puerto, claves } = await abrirServidor(leerAjustes(process.env))
process.send?.({ puerto, clave: claves.servicio })
