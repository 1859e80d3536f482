/*
 * Searches the network for printers and lists what it found, with a button to print a slip on one
 * of them and another to choose it. The choice goes to the parent through onElegir, and the mark
 * on the chosen printer comes back from the form in valor, so this component keeps no choice of
 * its own. Searching and identifying share one error message, which each clears when it starts.
 */
import { Check, Printer, Search } from 'lucide-react'
import { useState } from 'react'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { paginaIdentificacion } from '@/printing/escpos/paginaIdentificacion.ts'
import type { FormaImpresora } from '@/printing/FormaImpresora.ts'
import { PREFIJO_RED, PUERTO_RAW } from '@/printing/leerDestinoRed.ts'
import { buscarComanderasEnRed } from '@/printing/transporte/buscarComanderasEnRed.ts'
import { imprimirTextoComanda } from '@/printing/transporte/imprimirTextoComanda.ts'
import type { ImpresoraDeRed } from '@/printing/transporte/puenteCaja.ts'
import { Button } from '@/ui/Button.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface BuscadorDeRedProps {
  readonly valor: FormaImpresora
  readonly onElegir: (elegida: { readonly host: string; readonly puerto: number }) => void
}

/** Finds the printers of the house; each can print its address, to show which one it is. */
export function BuscadorDeRed({ valor, onElegir }: BuscadorDeRedProps) {
  // Null means no search has succeeded yet or the last one failed; an empty list means that a
  // search ran and found nothing. Only the empty list shows the advice about the network.
  const [halladas, setHalladas] = useState<readonly ImpresoraDeRed[] | null>(null)
  // The printer whose slip is being sent. While it is set, the identify buttons of all rows are
  // disabled, so that one slip goes out at a time and the person can tell which printer answered.
  const [identificada, setIdentificada] = useState<ImpresoraDeRed | null>(null)
  const [fallo, setFallo] = useState<string | null>(null)

  const [buscando, buscar] = useTarea(async () => {
    setFallo(null)
    try {
      setHalladas(await buscarComanderasEnRed())
    } catch (causa) {
      // An older list is dropped when a new search fails, so that its printers do not stand beside
      // the error as if just found.
      setHalladas(null)
      setFallo(palabrasDelError(causa, 'No se pudo buscar en la red'))
    }
  })

  // Errors end up in the message on screen and are not thrown on, because the click handler that
  // calls this does not wait for the promise.
  async function identificar(impresora: ImpresoraDeRed): Promise<void> {
    setFallo(null)
    setIdentificada(impresora)
    try {
      const { host, port } = impresora
      // The destination has the same shape that destinoDeEditor builds for a saved network
      // printer, prefix, host and port, so the slip travels by the route of a normal print.
      await imprimirTextoComanda(`${PREFIJO_RED}${host}:${port}`, paginaIdentificacion(host))
    } catch (causa) {
      setFallo(palabrasDelError(causa, 'No se pudo imprimir'))
    }
    // Stands after the catch so that it runs after success and failure alike; otherwise a failed
    // slip would leave the buttons disabled.
    setIdentificada(null)
  }

  return (
    <div className="grid gap-2">
      <Button variant="outline" ocupado={buscando} onClick={buscar}>
        {!buscando && <Search aria-hidden />}
        {buscando ? 'Buscando en la red…' : 'Buscar en la red'}
      </Button>
      {halladas?.length === 0 && (
        <p role="status" className="text-sm text-muted-foreground">
          No encontré comanderas en esta red. Revisa que esté encendida y conectada al mismo Wi-Fi que esta
          computadora (algunas redes de invitados no dejan que los equipos se vean entre sí).
        </p>
      )}
      {halladas && halladas.length > 0 && (
        <>
          <ul className="divide-y rounded-xl border">
            {halladas.map((impresora) => {
              const { host, port } = impresora
              // Both host and port must match the form. Typing another address in the fields
              // therefore takes the mark away and makes the row selectable again.
              const elegida = valor.host === host && valor.puerto === port
              return (
                <li key={`${host}:${port}`} className="flex flex-wrap items-center gap-x-2 p-2 pl-3">
                  <Printer className="size-4 text-muted-foreground" aria-hidden />
                  <span className="text-sm font-medium tabular-nums">
                    {host}
                    {port !== PUERTO_RAW && `:${port}`}
                  </span>
                  <div className="ml-auto flex gap-1">
                    <Button
                      variant="ghost"
                      className="px-2"
                      title="Imprime un papelito con su IP para saber cuál es"
                      ocupado={identificada === impresora}
                      disabled={identificada !== null}
                      onClick={() => identificar(impresora)}
                    >
                      ¿Cuál es?
                    </Button>
                    <Button
                      variant="outline"
                      className="px-3"
                      disabled={elegida}
                      onClick={() => onElegir({ host, puerto: port })}
                    >
                      {elegida && <Check aria-hidden />}
                      {elegida ? 'Elegida' : 'Usar esta'}
                    </Button>
                  </div>
                </li>
              )
            })}
          </ul>
          <p className="text-sm text-muted-foreground">
            "¿Cuál es?" imprime un papelito con su IP. Si la IP cambia algún día, Tavrix Caja la vuelve a
            encontrar sola.
          </p>
        </>
      )}
      {fallo && (
        <p role="alert" className="text-sm text-destructive">
          {fallo}
        </p>
      )}
    </div>
  )
}
