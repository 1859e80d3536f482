import { CircleCheck, CircleX, LoaderCircle, Printer, RefreshCw } from 'lucide-react'
import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import { ImpresoraCocinaEquipo } from '@/printing/ImpresoraCocinaEquipo.tsx'
import { elegirImpresoraTicket, impresoraTicket } from '@/printing/impresoraTicket.ts'
import { conectarQz } from '@/printing/transporte/conexionImpresion.ts'
import { listarImpresoras } from '@/printing/transporte/listarImpresoras.ts'
import { esCajaConImpresion } from '@/printing/transporte/puenteCaja.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface EstadoImpresoraTicketProps {
  /** Told after every check and every choice of printer. */
  readonly onStatusChange?: (lista: boolean, impresora: string | null) => void
}

type Situacion =
  | { readonly tipo: 'verificando' }
  | { readonly tipo: 'sinConexion' }
  | { readonly tipo: 'conectada'; readonly impresoras: readonly string[] }

/** Whether this computer can print tickets, and on which printer. */
export function EstadoImpresoraTicket({ onStatusChange }: EstadoImpresoraTicketProps) {
  const [situacion, setSituacion] = useState<Situacion>({ tipo: 'verificando' })
  const [impresora, setImpresora] = useState(impresoraTicket)
  const avisarEstado = useEffectEvent((lista: boolean) => onStatusChange?.(lista, impresoraTicket()))

  const revisar = useCallback(async (): Promise<Situacion> => {
    const conectada = await conectarQz()
    return conectada ? { tipo: 'conectada', impresoras: await listarImpresoras() } : { tipo: 'sinConexion' }
  }, [])

  // Set to `verificando`, the state starts a new check.
  const verificando = situacion.tipo === 'verificando'
  useEffect(() => {
    if (!verificando) return
    let vigente = true
    void revisar().then((hallada) => {
      if (!vigente) return
      setSituacion(hallada)
      avisarEstado(hallada.tipo === 'conectada')
    })
    return () => {
      vigente = false
    }
  }, [verificando, revisar])

  const [conectando, reintentar] = useTarea(async () => {
    const hallada = await revisar()
    setSituacion(hallada)
    onStatusChange?.(hallada.tipo === 'conectada', impresoraTicket())
  })

  function elegir(nombre: string): void {
    elegirImpresoraTicket(nombre)
    setImpresora(nombre)
    onStatusChange?.(true, nombre)
  }

  switch (situacion.tipo) {
    case 'verificando':
      return (
        <p
          role="status"
          className="flex items-center gap-2 rounded-xl border p-4 text-sm text-muted-foreground"
        >
          <LoaderCircle className="size-4 animate-spin" aria-hidden />
          Verificando impresora...
        </p>
      )
    case 'sinConexion':
      return (
        <div className="grid justify-items-start gap-3 rounded-xl border p-4">
          <p className="flex items-center gap-2 text-sm font-semibold">
            <CircleX className="size-5 text-destructive" aria-hidden />
            QZ Tray no conectado
          </p>
          <p className="text-sm text-muted-foreground">
            Para imprimir tickets usa la app Tavrix Caja en esta computadora, o instala y abre{' '}
            <a
              href="https://qz.io/download/"
              target="_blank"
              rel="noreferrer"
              className="text-enfasis underline underline-offset-4"
            >
              QZ Tray
            </a>
          </p>
          <Button variant="outline" ocupado={conectando} onClick={reintentar}>
            {!conectando && <RefreshCw aria-hidden />}
            Reintentar conexión
          </Button>
        </div>
      )
    case 'conectada':
      return (
        <div className="grid gap-4 rounded-xl border p-4">
          <div className="-my-2 flex items-center gap-2">
            <CircleCheck className="size-5 text-success" aria-hidden />
            <p className="text-sm font-semibold">
              {esCajaConImpresion() ? 'Impresión de Tavrix Caja' : 'QZ Tray conectado'}
            </p>
            <BotonIcono
              icono={RefreshCw}
              className="ml-auto"
              etiqueta="Volver a buscar impresoras"
              onClick={() => setSituacion({ tipo: 'verificando' })}
            />
          </div>
          <EleccionDeImpresora impresoras={situacion.impresoras} impresora={impresora} onElegir={elegir} />
          <div className="border-t pt-4">
            <ImpresoraCocinaEquipo titulo="Impresora de cocina de este equipo (comandas)" />
          </div>
        </div>
      )
  }
}

interface EleccionDeImpresoraProps {
  readonly impresoras: readonly string[]
  readonly impresora: string | null
  readonly onElegir: (nombre: string) => void
}

function EleccionDeImpresora({ impresoras, impresora, onElegir }: EleccionDeImpresoraProps) {
  const opciones = impresoras.map((nombre) => ({ valor: nombre, etiqueta: nombre }))
  if (impresora && !impresoras.includes(impresora)) {
    opciones.unshift({ valor: impresora, etiqueta: `${impresora} (no la encuentro ahora)` })
  }
  return (
    <div className="grid justify-items-start gap-2">
      {opciones.length > 0 ? (
        <div className="flex w-full items-center gap-2">
          <Printer className="size-5 shrink-0 text-muted-foreground" aria-hidden />
          <Selector
            aria-label="Impresora de tickets"
            className="min-w-0"
            placeholder="Seleccionar impresora"
            valor={impresora ?? undefined}
            opciones={opciones}
            onCambio={onElegir}
          />
        </div>
      ) : (
        <p className="text-sm">No se encontraron impresoras</p>
      )}
      {impresoras.length === 0 && (
        <p className="text-sm text-warning">
          No aparece ninguna impresora en esta computadora. Revisa que esté encendida y conectada
          {!esCajaConImpresion() && ', y si QZ Tray preguntó "Allow", acepta'}; luego toca el botón de
          recargar.
        </p>
      )}
      {impresora && <Insignia>Impresora: {impresora}</Insignia>}
    </div>
  )
}
