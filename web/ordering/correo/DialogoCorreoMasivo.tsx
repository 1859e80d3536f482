import { Megaphone, Send } from 'lucide-react'
import { useState } from 'react'
import type { ContactosDelLibro } from '@/ordering/clientes/leerClientes.ts'
import { destinatariosCorreo } from '@/ordering/correo/destinatariosCorreo.ts'
import {
  detenerCorreoMasivo,
  enviarCorreoMasivo,
  envioTrunco,
  olvidarTrunco,
  type Progreso,
  type Resultado,
  useEnvioEnCurso,
} from '@/ordering/correo/envioMasivo.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'

interface DialogoCorreoMasivoProps {
  /** Missing until they have been read: what is under way can be stopped before. */
  readonly contactos: ContactosDelLibro | undefined
  readonly onCerrar: () => void
}

const ASUNTO_MAXIMO = 120
/** Longer ones are not sent. */
const MENSAJE_MAXIMO = 20_000

export function DialogoCorreoMasivo({ contactos, onCerrar }: DialogoCorreoMasivoProps) {
  const enCurso = useEnvioEnCurso()
  const aMedias = enCurso ? null : envioTrunco()
  // One that was stopped had something wrong with it: nobody finds it in the fields again.
  const [trunco] = useState(aMedias?.detenido ? null : aMedias)
  const [asunto, setAsunto] = useState(enCurso?.asunto ?? trunco?.asunto ?? '')
  const [mensaje, setMensaje] = useState(enCurso?.mensaje ?? trunco?.mensaje ?? '')
  const [ultimo, setUltimo] = useState<Resultado | null>(null)
  // Pressed again, the same mail goes to those alone who have not got it.
  const anterior = ultimo?.asunto === asunto.trim() && ultimo.mensaje === mensaje.trim() ? ultimo : null
  const destinatarios =
    contactos && destinatariosCorreo(contactos).filter(({ id }) => !anterior?.llegaron.has(id))
  const cuantos = destinatarios?.length ?? '…'
  const progreso = enCurso?.progreso ?? ultimo

  function cancelar(): void {
    if (trunco) olvidarTrunco()
    onCerrar()
  }

  async function enviar(): Promise<void> {
    if (!destinatarios) return
    if (destinatarios.length === 0) {
      return avisar.error('Sin destinatarios', { descripcion: 'No hay clientes con correo válido' })
    }
    const resultado = await enviarCorreoMasivo(
      { asunto: asunto.trim(), mensaje: mensaje.trim() },
      destinatarios,
      anterior,
    )
    if (resultado?.failed === 0 && resultado.sent === resultado.total) onCerrar()
    else if (resultado) setUltimo(resultado)
  }

  return (
    <Dialogo
      abierto
      // What is being sent goes on without the dialog.
      escrito={enCurso ? false : undefined}
      onCambio={onCerrar}
      titulo={
        <span className="flex items-center gap-2">
          <Megaphone aria-hidden className="size-5 text-enfasis" />
          Email masivo a clientes
        </span>
      }
      pie={
        <>
          <Button variant="outline" onClick={enCurso ? detenerCorreoMasivo : cancelar}>
            {enCurso ? 'Detener' : 'Cancelar'}
          </Button>
          <Button
            ocupado={enCurso !== null}
            disabled={!destinatarios || !asunto.trim() || !mensaje.trim()}
            onClick={() => void enviar()}
          >
            {!enCurso && <Send aria-hidden />}
            {enCurso ? 'Enviando...' : `Enviar a ${cuantos}`}
          </Button>
        </>
      }
    >
      <div className="grid gap-4">
        <p className="rounded-lg bg-info/12 px-4 py-3 text-sm">
          Se enviará a {cuantos === 1 ? '1 cliente' : `${cuantos} clientes`}: los de la lista que estás viendo
          (pestaña, grupo y búsqueda) con correo válido y que no se dieron de baja. Cada correo lleva una liga
          para darse de baja.
        </p>
        {anterior && !enCurso && (
          <p className="rounded-lg bg-warning/14 px-4 py-3 text-sm">
            Si lo envías otra vez, va solo a quien no le llegó.
          </p>
        )}
        {aMedias && asunto.trim() === aMedias.asunto && mensaje.trim() === aMedias.mensaje && !progreso && (
          <p className="rounded-lg bg-warning/14 px-4 py-3 text-sm">
            Este correo se quedó a medias. Envíalo otra vez: a quien ya le llegó no le llegará de nuevo.
          </p>
        )}
        <Campo etiqueta="Asunto">
          <Entrada
            value={asunto}
            maxLength={ASUNTO_MAXIMO}
            disabled={enCurso !== null}
            placeholder="Ej: Promoción de la semana"
            onChange={({ target }) => setAsunto(target.value)}
          />
        </Campo>
        <Campo
          etiqueta="Mensaje"
          ayuda="Se envía como un correo con el diseño del restaurante (logo + colores). Para clientes que pidieron desde la web."
        >
          <AreaTexto
            rows={5}
            maxLength={MENSAJE_MAXIMO}
            value={mensaje}
            disabled={enCurso !== null}
            placeholder="Escribe tu mensaje aquí... Ej: ¡Esta semana 2x1 en rollos seleccionados! Te esperamos."
            onChange={({ target }) => setMensaje(target.value)}
            className="min-h-36"
          />
        </Campo>
        {progreso && <AvanceDeEnvio {...progreso} />}
      </div>
    </Dialogo>
  )
}

function AvanceDeEnvio({ sent, failed, total }: Progreso) {
  const hechos = sent + failed
  return (
    <div className="grid gap-2 text-sm">
      <p className="flex justify-between font-medium">
        Progreso
        <span className="tabular-nums">
          {hechos} / {total}
        </span>
      </p>
      <BarraAvance valor={(hechos / total) * 100} />
      {failed > 0 && <p className="text-destructive">{failed === 1 ? '1 fallido' : `${failed} fallidos`}</p>}
    </div>
  )
}
