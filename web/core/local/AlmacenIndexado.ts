import type { Almacen, Cambio } from '@/core/local/Almacen.ts'

const BASE = 'tavrix-offline'
const TABLA = 'kv'

/** The browser's indexed database, shared by all its tabs. Each operation is a transaction of its own. */
export class AlmacenIndexado implements Almacen {
  #conexion: Promise<IDBDatabase> | null = null

  get<Valor>(clave: string): Promise<Valor | undefined> {
    return this.#operar<Valor | undefined>('readonly', (tabla) => tabla.get(clave))
  }

  async set(clave: string, valor: unknown): Promise<void> {
    await this.#operar('readwrite', (tabla) => tabla.put(valor, clave))
  }

  async del(clave: string): Promise<void> {
    await this.#operar('readwrite', (tabla) => tabla.delete(clave))
  }

  async cambiar<Valor>(clave: string, cambio: Cambio<Valor>): Promise<Valor | undefined> {
    let nuevo: Valor | undefined
    await this.#operar('readwrite', (tabla) => {
      const lectura = tabla.get(clave)
      lectura.onsuccess = () => {
        nuevo = cambio(lectura.result)
        if (nuevo === undefined) tabla.delete(clave)
        else tabla.put(nuevo, clave)
      }
      return lectura
    })
    return nuevo
  }

  async llaves(prefijo = ''): Promise<string[]> {
    const claves = await this.#operar('readonly', (tabla) => tabla.getAllKeys())
    return claves.map(String).filter((clave) => clave.startsWith(prefijo))
  }

  async #operar<Valor>(
    modo: IDBTransactionMode,
    pedir: (tabla: IDBObjectStore) => IDBRequest<Valor>,
  ): Promise<Valor> {
    const base = await this.#conectar()
    return new Promise((listo, fallo) => {
      // Strict, because a sale made without network is nowhere else when the power fails.
      const transaccion = base.transaction(TABLA, modo, { durability: 'strict' })
      const pedido = pedir(transaccion.objectStore(TABLA))
      transaccion.oncomplete = () => listo(pedido.result)
      transaccion.onabort = () => fallo(transaccion.error ?? new Error('Transacción abortada'))
      // When the browser drops the connection, the request fails and no abort follows.
      transaccion.onerror = ({ target }) => fallo((target as IDBRequest).error)
    })
  }

  #conectar(): Promise<IDBDatabase> {
    this.#conexion ??= abrirBase(() => {
      this.#conexion = null
    })
    return this.#conexion
  }
}

/** A browser whose store is broken may never answer, and the till has to sell over the network then. */
const PACIENCIA_MS = 4_000

/** `alPerder` runs when the opening fails and when the connection ends: the next operation has to open anew. */
function abrirBase(alPerder: () => void): Promise<IDBDatabase> {
  return new Promise((listo, fallo) => {
    const apertura = indexedDB.open(BASE, 1)
    const fallar = (causa: unknown) => {
      clearTimeout(reloj)
      alPerder()
      fallo(causa)
    }
    let bloqueada = false
    // Until it answers after all, each operation fails at once: waited for anew, a sale would take half a minute.
    let tarde = false
    const reloj = setTimeout(() => {
      tarde = true
      fallo(new Error('IndexedDB no contesta'))
    }, PACIENCIA_MS)
    apertura.onupgradeneeded = () => apertura.result.createObjectStore(TABLA)
    apertura.onerror = () => fallar(apertura.error)
    apertura.onblocked = () => {
      bloqueada = true
      fallar(new Error('IndexedDB bloqueada por otra pestaña'))
    }
    apertura.onsuccess = () => {
      const base = apertura.result
      clearTimeout(reloj)
      if (tarde) alPerder()
      // Nobody waits any more for an opening that was blocked; left open, it would block others in turn.
      if (bloqueada || tarde) return base.close()
      base.onclose = alPerder
      base.onversionchange = () => {
        base.close()
        alPerder()
      }
      listo(base)
    }
  })
}
