import type { ColoresDeMesa } from '@/core/sesion/entrada/coloresDeMesa.ts'

interface MesaProps {
  readonly colores: ColoresDeMesa
  readonly className?: string
}

/** A table laid for one, seen from above. */
export function Mesa({ colores, className }: MesaProps) {
  const { sombra, loza, plato, guarnicion, salsa } = colores
  return (
    <svg viewBox="0 0 640 420" preserveAspectRatio="xMaxYMin meet" className={className} aria-hidden>
      <g transform="translate(430 172)">
        <circle cx="-10" cy="14" r="232" fill={sombra} opacity="0.3" />
        <circle r="224" fill={loza} />
        <g fill={sombra} opacity="0.4">
          {MOTAS.map(([x, y, r]) => (
            <circle key={`${x} ${y}`} cx={x} cy={y} r={r} />
          ))}
        </g>
        <circle r="150" fill="none" stroke={sombra} strokeOpacity="0.14" strokeWidth="2" />
        <g transform="rotate(-18)">
          <path d="M-112-6a112 112 0 0 1 224 0z" fill={plato} />
          <g fill={loza}>
            <circle cx="-54" cy="-42" r="9" />
            <circle cx="-14" cy="-78" r="9" />
            <circle cx="36" cy="-46" r="9" />
          </g>
          <path d="M-112 6h112v112a112 112 0 0 1-112-112z" fill={guarnicion} />
          <path
            d="M-84 28-14 98M-58 28l44 44M-32 28l18 18"
            stroke={loza}
            strokeWidth="4"
            strokeLinecap="round"
            opacity="0.6"
          />
          <circle cx="56" cy="60" r="50" fill={salsa} />
          <circle cx="56" cy="60" r="20" fill={plato} />
        </g>
      </g>
      <path
        d="M-16-60v34a16 16 0 0 0 32 0v-34M0-60v190"
        transform="translate(150 190) rotate(12)"
        fill="none"
        stroke={loza}
        strokeWidth="9"
        strokeLinecap="round"
      />
      <g transform="translate(610 392)">
        <circle r="62" fill={plato} />
        <circle r="54" fill={loza} />
        <g fill={plato}>
          {GAJOS.map((giro) => (
            <path key={giro} d="M0-7 13-44a46 46 0 0 0-26 0z" transform={`rotate(${giro})`} />
          ))}
        </g>
      </g>
    </svg>
  )
}

const GAJOS = [0, 45, 90, 135, 180, 225, 270, 315]

/** Specks in the glaze of the rim. Turning by the golden angle spreads them evenly without a visible order. */
const MOTAS = Array.from({ length: 56 }, (_, i) => {
  const angulo = i * 2.39996
  const distancia = 158 + ((i * 37) % 58)
  return [
    Math.round(Math.cos(angulo) * distancia),
    Math.round(Math.sin(angulo) * distancia),
    0.8 + ((i * 7) % 5) * 0.35,
  ] as const
})
