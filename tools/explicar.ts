import { ErrorDeAjuste, leerAjustes } from '../server/ajustes.ts'
import { ErrorDeCarpetaEnUso } from '../server/database/cerradura.ts'
import { BaseAusente, ErrorDeBase } from '../server/database/errores.ts'
import { ErrorDeMigracion, ErrorDeOtraVersion } from '../server/database/migraciones.ts'
import { ErrorDeMotor } from '../server/database/motor/fallos.ts'
import { ErrorDeRespaldo } from '../server/respaldo/ErrorDeRespaldo.ts'

/** Why the server did not start, and what the person can do about it. */
export function explicar(causa: unknown): string {
  if (causa instanceof ErrorDeAjuste || causa instanceof ErrorDeRespaldo) return causa.message
  const { puerto, anfitrion, carpetaDatos, baseAjena } = leerAjustes(process.env)
  if (causa instanceof ErrorDeMigracion) {
    return `A migration failed, and the data is as it was before it: ${causa.message}`
  }
  if (causa instanceof ErrorDeOtraVersion) {
    const donde = baseAjena ? 'The database in BASE_DE_DATOS' : `The data in ${carpetaDatos}`
    const otra = baseAjena ? 'name an empty one' : 'choose another folder: DATOS=<folder> npm start'
    return `${donde} belongs to another version of Tavrix (${causa.message}) and was left as it is. Start the version that made it, or ${otra}`
  }
  if (causa instanceof ErrorDeCarpetaEnUso) {
    return `Another Tavrix is running with the data in ${carpetaDatos}. End it first, or choose another folder: DATOS=<folder> npm start`
  }
  if (causa instanceof ErrorDeMotor) return explicarMotor(causa, carpetaDatos)
  if (baseAjena && (causa instanceof BaseAusente || causa instanceof ErrorDeBase)) {
    const motivo = causa instanceof BaseAusente && causa.cause instanceof Error ? causa.cause : causa
    return `The PostgreSQL server in BASE_DE_DATOS cannot be used: ${motivo.message || Object(motivo).code}`
  }
  const { code, syscall, path = carpetaDatos } = Object(causa) as NodeJS.ErrnoException
  if (syscall === 'listen' && code === 'EACCES') {
    return `Port ${puerto} is not open to this account. Choose another one: PUERTO=4001 npm start`
  }
  switch (code) {
    case 'EADDRINUSE':
      return `Port ${puerto} is in use by another program. Choose another one: PUERTO=4001 npm start`
    case 'EADDRNOTAVAIL':
    case 'ENOTFOUND':
      return `${anfitrion} is no address of this machine. Choose another one: ANFITRION=127.0.0.1 npm start`
    case 'ENOSPC':
    case 'EDQUOT':
      return discoLleno(carpetaDatos)
    case 'EACCES':
    case 'EPERM':
    case 'EROFS':
    case 'ENOENT':
    case 'ENOTDIR':
      return path.startsWith(carpetaDatos)
        ? sinPermiso(carpetaDatos)
        : `${path} is missing or closed to this account.`
    default:
      return causa instanceof Error ? (causa.stack ?? causa.message) : String(causa)
  }
}

const discoLleno = (carpeta: string): string =>
  `The disk with the folder ${carpeta} is full. Nothing is lost: make room and start again.`

const sinPermiso = (carpeta: string): string =>
  `This account may not write the folder ${carpeta}. Nothing is lost: start with the account that it belongs to, or choose another folder: DATOS=<folder> npm start`

function explicarMotor({ motivo, message }: ErrorDeMotor, carpeta: string): string {
  switch (motivo) {
    case 'discoLleno':
      return discoLleno(carpeta)
    case 'sinPermiso':
      return sinPermiso(carpeta)
    case 'danada':
      return `The database in ${carpeta} is damaged and was left as it is (${message}). Put back a copy of that folder, or choose another one: DATOS=<folder> npm start`
    case 'otraVersion':
      return `The database in ${carpeta} belongs to another version of PostgreSQL and was left as it is. Start the Tavrix that made it, or choose another folder: DATOS=<folder> npm start`
    case 'sinBinarios':
      return `No PostgreSQL comes along for this system (${message}). Install one, version 15 or newer, and name it: BASE_DE_DATOS=postgres://user:password@localhost/database npm start`
    case 'otro':
      return `PostgreSQL does not start: ${message}`
  }
}
