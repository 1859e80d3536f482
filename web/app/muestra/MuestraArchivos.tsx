/*
 * Shows the image, colour and receipt fields, a text that can be copied and the bar for unsaved
 * changes. The values live in this component's state and go nowhere else, so reloading the page
 * brings the first ones back.
 */
import { Images } from 'lucide-react'
import { useState } from 'react'
import { Apartado } from '@/app/muestra/Apartado.tsx'
import { CampoComprobante } from '@/core/archivos/CampoComprobante.tsx'
import { CampoImagen } from '@/core/imagenes/CampoImagen.tsx'
import { BarraCambiosPendientes } from '@/ui/BarraCambiosPendientes.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { CampoCopiable } from '@/ui/CampoCopiable.tsx'
import { EntradaColor } from '@/ui/EntradaColor.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/**
 * An image that needs no request. In a data URL a bare # would begin the fragment and cut the
 * drawing short, so the colours carry it as %23, and the angle brackets are escaped as %3C and
 * %3E.
 */
const DIBUJO =
  'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 9"%3E%3Cpath fill="%23c2410c" d="M0 0h16v9H0z"/%3E%3Ccircle cx="8" cy="4.5" r="3" fill="%23fde68a"/%3E%3C/svg%3E'

export function MuestraArchivos() {
  // Holds an address, a chosen file or null for no image. It starts with the drawing, so the field
  // is first seen filled.
  const [logo, setLogo] = useState<string | File | null>(DIBUJO)
  // Starts at null, which shows the empty state with its own text, beside the fields that begin
  // with an image.
  const [portada, setPortada] = useState<string | File | null>(null)
  const [recibo, setRecibo] = useState<File | null>(null)
  const [color, setColor] = useState('#0f766e')
  // Both saving and discarding set this to true, which hides the bar. Nothing sets it back, so the
  // bar returns only when the section is mounted anew.
  const [guardado, setGuardado] = useState(false)
  // Some fields are fixed on purpose to hold one state still: a constant null or the drawing as
  // value, or a constant text for work in progress.
  return (
    <Apartado titulo="Imágenes, colores y cambios sin guardar">
      <div className="grid items-start gap-6 sm:grid-cols-2 lg:grid-cols-4">
        <CampoImagen
          etiqueta="Logo claro"
          valor={logo}
          onElegir={setLogo}
          onQuitar={() => setLogo(null)}
          logo="oscuro"
          ayuda="Versión para fondos oscuros (opcional)."
        />
        <CampoImagen
          etiqueta="Ícono"
          valor={null}
          onElegir={setLogo}
          onQuitar={() => setLogo(null)}
          logo="claro"
          ayuda="Cuadrado, 512×512."
        />
        <CampoImagen
          etiqueta="Portada"
          valor={portada}
          onElegir={setPortada}
          onQuitar={() => setPortada(null)}
          subir="Subir foto"
          vacio="Sin foto"
          ancha
        >
          <Button variant="outline" className="grow">
            <Images aria-hidden />
            Mis fotos
          </Button>
        </CampoImagen>
        <CampoImagen
          etiqueta="Fondo"
          valor={DIBUJO}
          onElegir={setPortada}
          onQuitar={() => setPortada(null)}
          ocupado="Optimizando…"
          ancha
        />
      </div>
      <div className="grid items-start gap-5 sm:grid-cols-2 lg:grid-cols-3">
        <Campo etiqueta="Principal">
          <EntradaColor valor={color} onCambio={setColor} porOmision="#4f46e5" etiqueta="Color principal" />
        </Campo>
        <Campo etiqueta="Liga para tus clientes">
          <CampoCopiable valor="https://demo.tavrix.mx/menu/sucursal-roma-norte" />
        </Campo>
        <CampoComprobante valor={recibo} onCambio={setRecibo} />
      </div>
      <Tarjeta className="grid gap-4">
        <p className="text-sm text-muted-foreground">Una tarjeta con cambios que no se han guardado.</p>
        <BarraCambiosPendientes
          visible={!guardado}
          guardando={false}
          onGuardar={() => setGuardado(true)}
          onDescartar={() => setGuardado(true)}
          error="Escribe la hora de apertura y de cierre"
        />
      </Tarjeta>
    </Apartado>
  )
}
