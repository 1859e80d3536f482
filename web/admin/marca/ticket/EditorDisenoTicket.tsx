/*
 * Edits the ticket design as a draft and shows the paper beside it. The company's stored design is
 * normalised and handed to useEdicion, which supplies the draft and the means to change, drop or
 * settle it. Each section's controls send partial changes, which controlesDe merges into a whole
 * new draft; preview and test print both read that draft, so they show changes not yet saved.
 * Saving sends the changes to the backend, settles the draft and then refreshes the company.
 */
import { ArrowDown, ArrowUp, Printer } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { TarjetaAjustes } from '@/admin/configuracion/TarjetaAjustes.tsx'
import { ControlesDatos } from '@/admin/marca/ticket/ControlesDatos.tsx'
import { ControlesEncabezado } from '@/admin/marca/ticket/ControlesEncabezado.tsx'
import { ControlesPie } from '@/admin/marca/ticket/ControlesPie.tsx'
import { ControlesPlatillos } from '@/admin/marca/ticket/ControlesPlatillos.tsx'
import { ControlesQr } from '@/admin/marca/ticket/ControlesQr.tsx'
import { ControlesTotales } from '@/admin/marca/ticket/ControlesTotales.tsx'
import { moverSeccion } from '@/admin/marca/ticket/cambiosDeDiseno.ts'
import { useTicketDeEjemplo } from '@/admin/marca/ticket/useTicketDeEjemplo.ts'
import { VistaPreviaTicket } from '@/admin/marca/ticket/VistaPreviaTicket.tsx'
import { useEmpresaAlDia } from '@/admin/marca/useEmpresaAlDia.ts'
import type { Json } from '@/core/backend/esquema.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { soloCambios } from '@/core/colecciones/cambios.ts'
import { useEdicion } from '@/core/colecciones/useEdicion.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { DatosTicket } from '@/printing/DatosTicket.ts'
import type { DisenoTicket, SeccionTicket } from '@/printing/DisenoTicket.ts'
import { impresoraTicket } from '@/printing/impresoraTicket.ts'
import { imprimirTicket } from '@/printing/imprimirTicket.ts'
import { armarBloquesTicket } from '@/printing/ticket/armarBloquesTicket.ts'
import { SECCIONES_TICKET, TICKET_PREDETERMINADO } from '@/printing/ticket/disenoTicket.ts'
import { normalizarDisenoTicket } from '@/printing/ticket/normalizarDisenoTicket.ts'
import { etiquetaDestino } from '@/printing/transporte/etiquetaDestino.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BarraCambiosPendientes } from '@/ui/BarraCambiosPendientes.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Segmentos } from '@/ui/Segmentos.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/**
 * Strings, because Segmentos works on these values while the design holds the width as a number;
 * the editor converts in both directions.
 */
const PAPELES = [
  { valor: '58', etiqueta: '58 mm' },
  { valor: '80', etiqueta: '80 mm' },
] as const

/** Designs the customer's ticket, beside the paper that comes out of it. */
export function EditorDisenoTicket() {
  const { company, refresh } = useEmpresaAlDia()
  // Memoised so that useEdicion gets the same object until company changes, not a new one on every
  // render. While there is no company, the design is normalised from undefined.
  const registro = useMemo(() => normalizarDisenoTicket(company?.branding.ticket), [company])
  const { editado: diseno, antes, hayCambios, editar, descartar, alGuardar } = useEdicion(registro)
  const ejemplo = useTicketDeEjemplo()
  const [guardando, setGuardando] = useState(false)
  const [error, setError] = useState<string | null>(null)

  // Checks, sends and then settles the draft. Throughout one run, diseno is the draft of the
  // render in which it began, so what is marked as saved is what was sent, even if the form has
  // been edited since.
  async function guardar() {
    // Stops before the busy state is set and before anything is sent. The link is required only
    // for the custom type; the other types may leave it empty.
    if (diseno.qr.tipo === 'personalizado' && !diseno.qr.url) {
      return setError('Escribe la liga del QR (https://…) o elige otro tipo de QR')
    }
    setGuardando(true)
    setError(null)
    // Goes through soloCambios with the state before editing, so the draft is not sent as it
    // stands.
    const { error: fallo } = await rpcSeguro('guardar_diseno_ticket', {
      p_diseno: soloCambios(diseno, antes) as Json,
    })
    // Cleared before the outcome is looked at, so that both a failure and a success release the
    // bar.
    setGuardando(false)
    if (fallo) {
      // Perhaps only the answer got lost.
      void refresh()
      return setError(mensajeDeError(fallo, 'No se pudo guardar'))
    }
    // Settles the draft before the refresh brings a new company and, with it, a new registro.
    alGuardar(diseno, diseno)
    // Awaited, so the notice of success appears only after the refresh has finished.
    await refresh()
    avisar.exito('Ticket guardado: los siguientes tickets salen así')
  }

  // Any width other than 80 is shown as 58. The button for the original design only replaces the
  // draft, which still has to be saved; it compares as JSON, so key order counts as well as
  // values. The cards follow diseno.orden, and the first cannot go up nor the last go down.
  return (
    <div className="@container grid gap-4">
      <TarjetaAjustes
        titulo="Ticket impreso"
        descripcion="Diseña el ticket de la cuenta. Lo que ves a la derecha es exactamente lo que sale en la impresora."
      >
        <div className="flex flex-wrap items-center gap-3">
          <span aria-hidden className="text-sm font-medium">
            Papel
          </span>
          <Segmentos
            aria-label="Papel"
            valor={diseno.anchoPapel === 80 ? '80' : '58'}
            opciones={PAPELES}
            onCambio={(papel) => editar({ ...diseno, anchoPapel: papel === '80' ? 80 : 58 })}
            className="w-48"
          />
          <Button
            variant="outline"
            disabled={JSON.stringify(diseno) === JSON.stringify(TICKET_PREDETERMINADO)}
            onClick={() => editar(TICKET_PREDETERMINADO)}
          >
            Diseño original
          </Button>
        </div>
      </TarjetaAjustes>
      <div className="grid items-start gap-4 @min-[46rem]:grid-cols-[minmax(0,1fr)_auto]">
        <div className="grid min-w-0 gap-4">
          {diseno.orden.map((seccion, lugar) => (
            <Tarjeta key={seccion} aria-label={nombreDe(seccion)} className="grid gap-4">
              <div className="flex items-center justify-between">
                <h3 className="font-semibold">{nombreDe(seccion)}</h3>
                <div className="-my-2 -mr-2 flex">
                  <BotonIcono
                    icono={ArrowUp}
                    etiqueta="Subir sección"
                    disabled={lugar === 0}
                    onClick={() => editar({ ...diseno, orden: moverSeccion(diseno.orden, seccion, -1) })}
                  />
                  <BotonIcono
                    icono={ArrowDown}
                    etiqueta="Bajar sección"
                    disabled={lugar === diseno.orden.length - 1}
                    onClick={() => editar({ ...diseno, orden: moverSeccion(diseno.orden, seccion, 1) })}
                  />
                </div>
              </div>
              {controlesDe(seccion, diseno, editar, ejemplo)}
            </Tarjeta>
          ))}
        </div>
        <PapelDePrueba diseno={diseno} ejemplo={ejemplo} />
      </div>
      <BarraCambiosPendientes
        visible={hayCambios}
        guardando={guardando}
        error={error}
        onGuardar={() => void guardar()}
        onDescartar={() => {
          descartar()
          // The message spoke of the draft just dropped, so it must go with it.
          setError(null)
        }}
      />
    </div>
  )
}

/**
 * Gives undefined for an id that is not in SECCIONES_TICKET. Standing below the component is fine,
 * as it is first called on rendering, when the module has loaded.
 */
const nombreDe = (seccion: SeccionTicket) => SECCIONES_TICKET.find(({ id }) => id === seccion)?.etiqueta

/**
 * Picks the controls for one section and ties them to its part of the draft. A section without a
 * case here would get a card with a heading and nothing under it.
 */
function controlesDe(
  seccion: SeccionTicket,
  diseno: DisenoTicket,
  editar: (diseno: DisenoTicket) => void,
  ejemplo: DatosTicket,
): ReactNode {
  // Generic so that valor and cambiar speak of the same section; inside each case, seccion is
  // narrowed to one name and the props fit that component.
  const lazo = <Seccion extends SeccionTicket>(una: Seccion) => ({
    valor: diseno[una],
    // Copies the design and the section, then lays the changes on top: { logo: false } on
    // “encabezado” leaves its other keys and all other sections alone. Each call starts from the
    // diseno of this render, so changes that belong together must go in one call, or the later
    // would undo the earlier.
    cambiar: (cambios: Partial<DisenoTicket[Seccion]>) =>
      editar({ ...diseno, [una]: { ...diseno[una], ...cambios } }),
    ejemplo,
  })
  switch (seccion) {
    case 'encabezado':
      return <ControlesEncabezado {...lazo(seccion)} />
    case 'datos':
      return <ControlesDatos {...lazo(seccion)} />
    case 'platillos':
      return <ControlesPlatillos {...lazo(seccion)} />
    case 'totales':
      return <ControlesTotales {...lazo(seccion)} />
    case 'qr':
      return <ControlesQr {...lazo(seccion)} />
    case 'pie':
      return <ControlesPie {...lazo(seccion)} />
  }
}

/**
 * Receives the draft, not the stored design, so a test can be printed before saving.
 */
interface PapelDePruebaProps {
  readonly diseno: DisenoTicket
  readonly ejemplo: DatosTicket
}

/** The design on paper: on the screen, and from this device's printer. */
function PapelDePrueba({ diseno, ejemplo }: PapelDePruebaProps) {
  // The first value keeps the button busy while the task runs; the second starts it.
  const [imprimiendo, imprimirPrueba] = useTarea(async () => {
    const destino = impresoraTicket()
    // Without a chosen printer there is nowhere to send the test, so it ends with a hint on where
    // to choose one.
    if (!destino) {
      return avisar.error('Elige la impresora de tickets en Caja, al cobrar una cuenta, y vuelve a probar')
    }
    const resultado = await imprimirTicket(destino, ejemplo, diseno)
    // Failure comes back as a result with its own message, and must be handled before fallback is
    // read as a kind of success.
    if (!resultado.success) return avisar.error(resultado.error)
    // With fallback set the paper did come out, only without the logo, so it is still reported as
    // a success but says what is absent.
    avisar.exito(
      resultado.fallback
        ? 'Prueba impresa sin logo (no se pudo leer el logo)'
        : `Prueba enviada a ${etiquetaDestino(destino)}`,
    )
  })

  // In a narrow container the paper stands above the cards and takes at most half the screen's
  // height; from 46rem on it moves to the second column and stays in view while the cards scroll.
  // The blocks are built from the same example and design that the test print receives.
  return (
    <div className="order-first grid min-w-0 gap-3 @min-[46rem]:sticky @min-[46rem]:top-20 @min-[46rem]:order-none">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3 className="text-sm font-semibold">Vista previa · {diseno.anchoPapel} mm</h3>
        <Button variant="outline" ocupado={imprimiendo} onClick={imprimirPrueba}>
          <Printer aria-hidden />
          Imprimir prueba
        </Button>
      </div>
      <div className="max-h-[50dvh] overflow-auto @min-[46rem]:max-h-[75dvh] rounded-xl border bg-muted py-3 sm:px-3">
        <VistaPreviaTicket
          bloques={armarBloquesTicket(ejemplo, diseno)}
          ancho={diseno.anchoPapel}
          className="mx-auto"
        />
      </div>
      <p className="max-w-96 text-sm text-pretty text-muted-foreground">
        Con datos de ejemplo. Sin acentos ni ñ: así se imprimen en la mayoría de las térmicas.
      </p>
    </div>
  )
}
