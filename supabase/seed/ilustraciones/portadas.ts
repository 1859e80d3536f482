/*
 * Composes large scenes around a centred origin: first a pattern or scattered garnish as ground,
 * then the dishes, each placed, scaled and turned. `servir` runs the recipe of every dish it is
 * given and keeps only the drawing, so the dish's own background gives way to that of the scene.
 * All scenes are built while the module loads, which means that a dish name without a recipe makes
 * the import itself fail. Within a scene, later dishes are painted over earlier ones.
 */
import { tortilla } from './antojitos.ts'
import { comalBravo } from './comalBravo.ts'
import type { Escena, Recetario } from './escena.ts'
import {
  aji,
  gajoDeLimon,
  hojaDeCilantro,
  hojaLarga,
  picado,
  rodajaDeCitrico,
  salsera,
} from './guarniciones.ts'
import { mareaAlta } from './mareaAlta.ts'
import { Azar, caja, type Dibujo, disco, en, linea, repetir } from './trazo.ts'
import { palillos } from './vajilla.ts'

/** Wide pictures of a laid table, put together from the dishes of the menu. */

export interface Portada extends Escena {
  readonly ancho: number
  readonly alto: number
}

/**
 * The turn stands last because it may be left out, and then counts as 0; `en` takes it before the
 * scale.
 */
type Puesto = readonly [platillo: string, x: number, y: number, escala: number, giro?: number]

const servir = (recetario: Recetario, puestos: readonly Puesto[]): Dibujo =>
  puestos
    .map(([platillo, x, y, escala, giro = 0]) => {
      const receta = recetario[platillo]
      if (!receta) throw new Error(`No picture of ${platillo}`)
      // The seed is the name of the dish, so a dish looks the same wherever it is served. The two
      // tacos of `martes-de-pastor` are one drawing, told apart only by place and a turn of 40
      // degrees.
      return en(x, y, receta(new Azar(platillo)).dibujo, giro, escala)
    })
    .join('')

/** The striped cloth of a cantina table. */
const sarape = (alto: number, x: number): Dibujo =>
  ['#c8361f', '#f3a43c', '#fbf4e6', '#2f6f9f', '#fbf4e6', '#4b8a34', '#f3a43c', '#c8361f']
    .map((color, i) => en(x + (i - 3.5) * 34, 0, caja(34, alto, 0, color)))
    .join('')

/** Waves in rows, each half hidden by the next. */
function olas(ancho: number, alto: number, color: string): Dibujo {
  const r = 64
  // Rows lie half a radius apart, and the two extra rows and columns carry the pattern past the
  // edges. For 1600 by 686 that makes 22 + 2 = 24 rows of 13 + 2 = 15 waves.
  return repetir(Math.ceil((alto / r) * 2) + 2, (fila) =>
    repetir(Math.ceil(ancho / (r * 2)) + 2, (i) => {
      // Waves are a diameter apart and odd rows start one radius further right, so their crests
      // stand between those of the rows next to them.
      const x = -ancho / 2 + i * r * 2 + (fila % 2 ? r : 0)
      const y = -alto / 2 + fila * (r / 2)
      // Three half circles on one centre, with radii of 64, about 43.5 and about 23.
      return [1, 0.68, 0.36]
        .map((k) => linea(`M${x - r * k} ${y}A${r * k} ${r * k} 0 0 1 ${x + r * k} ${y}`, color, 4))
        .join('')
    }),
  )
}

const suelto = (semilla: string, cuantos: number, rx: number, ry: number): Dibujo => {
  const azar = new Azar(semilla)
  // All four garnishes are built at every spot before one is chosen. They take nothing from
  // `azar`, so the choice costs a single draw.
  return picado(azar, cuantos, rx, ry, () =>
    azar.elegir([gajoDeLimon(40), hojaDeCilantro(44), aji(110, '#c8361f'), aji(96, '#4b8a34')]),
  )
}

/**
 * The size shared by the banners. Their calls to `olas` and `sarape` write 1600 and 686 out again,
 * so those have to change along with it.
 */
const cinta = { ancho: 1600, alto: 686 }

export const portadasDeComalBravo: Readonly<Record<string, Portada>> = {
  portada: {
    ancho: 1600,
    alto: 1000,
    fondo: '#7c3a22',
    dibujo:
      sarape(1000, 250) +
      suelto('portada', 20, 760, 480) +
      servir(comalBravo, [
        ['molcajete-bravo', 300, -20, 1.02],
        ['taco-al-pastor', -330, -230, 0.8, -8],
        ['guacamole-en-molcajete', 690, -330, 0.72, 20],
        ['esquites-de-la-esquina', 690, 330, 0.72, 10],
        ['chilaquiles-verdes', 60, 520, 0.7],
        ['tlayuda-brava', -800, 90, 0.8, 12],
        ['queso-fundido', 190, -540, 0.68],
      ]),
  },
  historia: (() => {
    const azar = new Azar('historia')
    // Each row is x, y and radius. The order matters: the second is the blue tortilla, later ones
    // cover earlier ones, and all of them are handed the same `azar`.
    const puestas = [
      [-170, -190, 168],
      [190, -150, 160],
      [-10, 130, 176],
      [-290, 130, 118],
      [270, 160, 112],
    ] as const
    return {
      ancho: 960,
      alto: 1200,
      fondo: '#d9743f',
      dibujo:
        en(0, -40, disco(500, '#00000030') + en(0, -18, disco(490, '#3a2f2c') + disco(456, '#4b3d38'))) +
        puestas.map(([x, y, r], i) => en(x, y - 60, tortilla(azar, r, i === 1 ? 'azul' : 'maiz'))).join('') +
        en(-330, 500, salsera(92, '#b5301f')) +
        en(-120, 540, salsera(74, '#7f9a35')) +
        en(200, 510, aji(260, '#c8361f'), -12) +
        en(280, 560, aji(220, '#4b8a34'), 8),
    }
  })(),
  'martes-de-pastor': {
    ...cinta,
    fondo: '#e8ae45',
    dibujo:
      sarape(686, -640) +
      suelto('martes', 10, 620, 300) +
      servir(comalBravo, [
        ['taco-al-pastor', -250, 10, 0.98],
        ['taco-al-pastor', 330, 20, 0.98, 40],
      ]),
  },
  'molcajete-para-dos': {
    ...cinta,
    fondo: '#3f5f5c',
    dibujo:
      suelto('molcajete', 12, 700, 300) +
      servir(comalBravo, [
        ['molcajete-bravo', 0, 0, 1.04],
        ['guacamole-en-molcajete', -560, 60, 0.84],
        ['orden-de-tortillas', 560, 20, 0.84],
      ]),
  },
  'noches-de-cantina': {
    ...cinta,
    fondo: '#b93a1e',
    mesa: '#7c2413',
    dibujo: servir(comalBravo, [
      ['paloma-brava', -470, -20, 0.84],
      ['margarita-de-tamarindo', -130, -30, 0.9],
      ['michelada', 220, -10, 0.84],
      ['mezcal-con-naranja', 560, 10, 0.84],
    ]),
  },
}

/**
 * Dishes may run over the edge on purpose of their place: the poke of `portada` reaches x 760 +
 * 290 × 0.78 = 986, while half the width is 800.
 */
export const portadasDeMareaAlta: Readonly<Record<string, Portada>> = {
  portada: {
    ancho: 1600,
    alto: 1000,
    fondo: '#17323a',
    dibujo:
      olas(1600, 1000, '#23444e') +
      servir(mareaAlta, [
        ['charola-marea', 330, -60, 1.02, -8],
        ['ramen-de-la-casa', -340, -260, 0.78],
        ['poke-marea', 760, 380, 0.78],
        ['nigiri-de-salmon', -790, 60, 0.74, 16],
        ['edamames-con-sal-de-mar', 60, 510, 0.62],
        ['gyozas-de-cerdo', 800, -390, 0.7],
      ]),
  },
  historia: {
    ancho: 960,
    alto: 1200,
    fondo: '#d5e2de',
    dibujo:
      olas(960, 1200, '#c3d5cf') +
      servir(mareaAlta, [
        ['sashimi-mixto', 10, -240, 1.24],
        ['nigiri-de-atun', -150, 390, 0.94, -8],
      ]) +
      en(330, 400, palillos(460), -70) +
      en(250, 180, hojaLarga(170, '#5c8f3c'), 30) +
      en(-390, 100, rodajaDeCitrico(64, '#d9b62c', '#f4e07a')),
  },
  'charola-para-compartir': {
    ...cinta,
    fondo: '#ea7f62',
    dibujo:
      olas(1600, 686, '#ee8f75') +
      servir(mareaAlta, [
        ['charola-marea', 0, 0, 1.02],
        ['edamames-con-sal-de-mar', -560, 30, 0.84],
        ['gyozas-de-cerdo', 560, 10, 0.84],
      ]),
  },
  'jueves-de-ramen': {
    ...cinta,
    fondo: '#2d6470',
    dibujo:
      olas(1600, 686, '#387582') +
      servir(mareaAlta, [
        ['ramen-de-la-casa', -250, 10, 0.98],
        ['yakisoba-de-pollo', 340, 20, 0.9],
        ['mochis-de-temporada', 790, -160, 0.6],
      ]),
  },
}
