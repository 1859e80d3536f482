/*
 * Shows three advantages as cards: two that hold for any restaurant, and a last one chosen by how
 * its food reaches the customer. The choice is made at render from what seOfrece says of pickup
 * and delivery, so that no card promises a service that is not given.
 */
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { IlustracionAlMomento } from '@/site/ilustraciones/IlustracionAlMomento.tsx'
import { IlustracionCubiertos } from '@/site/ilustraciones/IlustracionCubiertos.tsx'
import { IlustracionHastaTuPuerta } from '@/site/ilustraciones/IlustracionHastaTuPuerta.tsx'
import { IlustracionParaTodos } from '@/site/ilustraciones/IlustracionParaTodos.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'

const VENTAJAS = [
  {
    Dibujo: IlustracionParaTodos,
    titulo: 'Para todos los gustos',
    texto: 'Un menú pensado para que siempre encuentres tu favorito.',
  },
  {
    Dibujo: IlustracionAlMomento,
    titulo: 'Al momento',
    texto: 'Preparamos tu pedido cuando lo ordenas, nunca antes.',
  },
]
const HASTA_TU_PUERTA = {
  Dibujo: IlustracionHastaTuPuerta,
  titulo: 'Hasta tu puerta',
  texto: 'Delivery rápido o recoge sin esperas en sucursal.',
}
/**
 * Keeps the drawing and the title and changes only the text, which would otherwise mention pickup.
 * The new text has to follow the spread, or the old one would win.
 */
const SOLO_A_DOMICILIO = { ...HASTA_TU_PUERTA, texto: 'Pide en línea y te lo llevamos.' }
const PARA_RECOGER = {
  Dibujo: IlustracionCubiertos,
  titulo: 'Para recoger',
  texto: 'Pide en línea y recoge sin esperas en sucursal.',
}
/**
 * For a restaurant with neither pickup nor delivery: the text says nothing of ordering online.
 */
const EN_SUCURSAL = {
  Dibujo: IlustracionCubiertos,
  titulo: 'En sucursal',
  texto: 'Ven a comer con nosotros, o pídelo para llevar.',
}

export function Ventajas() {
  // Both services give HASTA_TU_PUERTA, pickup alone PARA_RECOGER, delivery alone
  // SOLO_A_DOMICILIO, and none EN_SUCURSAL.
  const deEntrega = seOfrece('recoger')
    ? seOfrece('domicilio')
      ? HASTA_TU_PUERTA
      : PARA_RECOGER
    : seOfrece('domicilio')
      ? SOLO_A_DOMICILIO
      : EN_SUCURSAL
  return (
    <section className="sitio-seccion">
      <Contenedor>
        <ul className="grid gap-5 md:grid-cols-3">
          {[...VENTAJAS, deEntrega].map(({ Dibujo, titulo, texto }) => (
            <li key={titulo} className="sitio-tarjeta p-6 sm:p-7">
              <Dibujo className="size-12 text-(--tinta-kicker)" />
              <h2 className="sitio-h sitio-h-tarjeta mt-5">{titulo}</h2>
              <p className="sitio-texto mt-2 text-pretty">{texto}</p>
            </li>
          ))}
        </ul>
      </Contenedor>
    </section>
  )
}
