import type { Avisos, Noticias, Peticiones } from './Mensajes.ts'

/** The shell's line between a page's bridge and the main process. The page itself cannot reach it. */
export interface Canal {
  /** Waits for the answer; the page stands still meanwhile. */
  preguntar(): unknown
  pedir<Nombre extends keyof Peticiones>(
    nombre: Nombre,
    ...argumentos: Parameters<Peticiones[Nombre]>
  ): Promise<ReturnType<Peticiones[Nombre]>>
  avisar<Nombre extends keyof Avisos>(nombre: Nombre, ...argumentos: Parameters<Avisos[Nombre]>): void
  escuchar<Nombre extends keyof Noticias>(nombre: Nombre, oyente: (noticia: Noticias[Nombre]) => void): void
  /** Gives the page a frozen `tavrixCaja` with these members. */
  exponer(objeto: Readonly<Record<string, unknown>>): void
}
