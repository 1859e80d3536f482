/*
 * Draws the dishes of a menu as SVG text: each entry of the exported record is a function that
 * returns a background colour and a drawing, most of them fed by a source of random numbers.
 * Pieces are drawn around the origin, put in place by `en` and joined as strings, and what comes
 * later is painted over what came before, so a plate has to precede its food. The recipes keep no
 * state of their own. Whatever varies depends on the numbers drawn from `azar` and on the order in
 * which the expression draws them.
 */
import { guiso } from './antojitos.ts'
import { botella, popote, vaso } from './barra.ts'
import type { Recetario } from './escena.ts'
import {
  camaron,
  chorro,
  cubito,
  hojaDeCilantro,
  hojaLarga,
  picado,
  rebanadaDeAguacate,
  rodajaDeChile,
  rodajaDeCitrico,
  salsera,
  tira,
} from './guarniciones.ts'
import {
  arrozBlanco,
  brocheta,
  type Corte,
  conAjonjoli,
  corte,
  deAguacate,
  deAtun,
  deMango,
  deSalmon,
  edamame,
  fideos,
  gratinado,
  gyoza,
  huevoCocido,
  mochi,
  naruto,
  nigiri,
  rolloLargo,
  sashimi,
} from './mar.ts'
import {
  type Azar,
  caja,
  type Dibujo,
  disco,
  elipse,
  en,
  forma,
  linea,
  mancha,
  repetir,
  rueda,
} from './trazo.ts'
import { palillos, pizarra, plato, tabla, tazon } from './vajilla.ts'

/**
 * Backgrounds for the recipes, handed on as `fondo`. They are private to this module: portadas.ts
 * writes '#2d6470', '#ea7f62' and '#d5e2de' out again, so a new shade here has to be copied there
 * if the two are to match.
 */
const marea = '#2d6470'
const niebla = '#d5e2de'
const coral = '#ea7f62'
const arena = '#ecd9b4'
/**
 * Only a background. The 'alga' that `rollo-huerto` passes as `afuera` is a word for `corte` to
 * interpret and does not refer to this colour.
 */
const alga = '#7ba18d'
const noche = '#24404a'
const lila = '#b9aed0'

/**
 * `plato` takes such a pair whole, while `tazon` wants rim and inside as separate arguments. The
 * sashimi bowl uses this rim with an inside of its own, so a change of `fondo` does not reach it.
 */
const gres = { borde: '#2c3f48', fondo: '#39505a' }
const porcelana = { borde: '#f0ece1', fondo: '#fbf8f0' }
const salmon = { color: '#f4814f', veta: '#fbc19d' }
const atun = { color: '#b92f3d', veta: '#d96a70' }

/**
 * Two rows of four: i % 4 gives the column, at x -207, -69, 69 or 207, and the first four go to
 * the upper row. For i = 5 that is x -69, y 72, with a turn of 200 degrees. `pieza` is a function
 * so that it runs eight times and can draw new random numbers for each slice.
 */
const ocho = (pieza: () => Dibujo): Dibujo =>
  repetir(8, (i) => en(-207 + (i % 4) * 138, i < 4 ? -72 : 72, pieza(), i * 40))

/**
 * The origin is the middle of the green mound and the pink petals lie to its right, past x 100, so
 * callers must leave room on that side. Each `mancha` draws one number and one more per point, so
 * a call uses 9 + 5 × 8 = 49 of them. Changing a point count reshapes whatever the same dish draws
 * afterwards.
 */
const wasabiYJengibre = (azar: Azar): Dibujo =>
  en(0, 0, forma(mancha(azar, 30, 26, 0.12, 8), '#a3c266') + en(-6, -8, elipse(11, 6, '#c9dd97'))) +
  en(
    74,
    2,
    rueda(5, 15, () => forma(mancha(azar, 21, 14, 0.12, 7), '#f6c3b8', 'opacity=".95"')) +
      disco(12, '#f1a99c'),
  )

/**
 * `tapa` is joined to the slice before `ocho` places it, so it lies on top and turns with the
 * slice. It is a finished string and the same on all eight, whereas `corte` is called anew for
 * each.
 */
const enFilas = (azar: Azar, cortado: Corte, tapa: Dibujo = ''): Dibujo =>
  ocho(() => corte(azar, 64, cortado) + tapa)

/**
 * The scale applies before the shift, so positions inside a drink are in unscaled units: the leaf
 * that the tea puts at y -200 ends at -200 × 1.16 + 16 = -216.
 */
const bebida = (dibujo: Dibujo): Dibujo => en(0, 16, dibujo, 0, 1.16)

/**
 * `servir` in portadas.ts looks dishes up by these keys and throws on one it does not find, so a
 * dish renamed here has to be renamed there. Toppings of a roll go inside the group that scales
 * it: the shrimps of `rollo-manzanillo` stand 122 apart there and 122 × 1.5 = 183 apart in the
 * picture. The third row of gyozas leaves out its right-hand piece, because the sauce dish stands
 * there.
 */
export const mareaAlta: Recetario = {
  'edamames-con-sal-de-mar': (azar) => ({
    fondo: arena,
    dibujo: tazon(
      276,
      gres.borde,
      gres.fondo,
      picado(azar, 30, 178, 178, () => edamame(158)) +
        picado(azar, 34, 190, 190, () => caja(6, 6, 1, '#ffffff')),
    ),
  }),
  'gyozas-de-cerdo': (azar) => ({
    fondo: coral,
    dibujo:
      plato(300, gres) +
      [-118, 4, 126]
        .map(
          (y, i) =>
            en(-104 + i * 8, y, gyoza(112), -8) + (i === 2 ? '' : en(108 + i * 8, y - 26, gyoza(112), -8)),
        )
        .join('') +
      en(122, 118, salsera(58, '#4a2413', '#1e2a30')) +
      picado(azar, 12, 190, 170, () => elipse(8, 4, '#7cab48')),
  }),
  'kushiages-de-queso': (azar) => ({
    fondo: marea,
    dibujo:
      tabla(616, 520, '#c08a55', '#a97644') +
      [-164, -42, 80]
        .map((y, i) => en(-46 + i * 8, y, brocheta(azar, 4, '#d98f3a', '#f2c27c'), 0, 1.18))
        .join('') +
      en(180, 190, salsera(56, '#c9502a', '#1e2a30')),
  }),

  'rollo-manzanillo': (azar) => ({
    fondo: niebla,
    dibujo:
      pizarra(616, 420) +
      en(
        0,
        -34,
        rolloLargo(azar, 6, deMango) + repetir(3, (i) => en(-122 + i * 122, -4, camaron(27))),
        0,
        1.5,
      ) +
      en(-232, 138, wasabiYJengibre(azar)) +
      en(110, 146, palillos(330), -3),
  }),
  'rollo-dragon-verde': (azar) => ({
    fondo: coral,
    dibujo:
      tabla(616, 430, '#8d5a37', '#7a4b2c') +
      en(
        0,
        -30,
        rolloLargo(azar, 6, deAguacate) + chorro(360, 74, 6, '#3d1a10', 9) + conAjonjoli(azar, 170, 44),
        0,
        1.5,
      ) +
      en(150, 146, wasabiYJengibre(azar)),
  }),
  'rollo-doble-salmon': (azar) => ({
    fondo: noche,
    dibujo:
      plato(304, porcelana) +
      en(
        0,
        0,
        rolloLargo(azar, 6, deSalmon) +
          repetir(6, (i) => en(-152 + i * 61, -4, disco(9, '#3f7d3a') + disco(5, '#9cc06a'))),
        -32,
        1.2,
      ) +
      en(116, 152, wasabiYJengibre(azar)) +
      en(-128, -150, rodajaDeCitrico(44, '#d9b62c', '#f4e07a')),
  }),
  'rollo-volcan': (azar) => ({
    fondo: arena,
    dibujo:
      pizarra(616, 430, '#34302e') +
      en(0, -24, rolloLargo(azar, 6, gratinado) + chorro(360, 80, 6, '#d9452a', 8), 0, 1.5) +
      picado(azar, 18, 260, 80, () => elipse(9, 4.5, '#7cab48')) +
      en(-230, 160, rodajaDeChile(26, '#c9361f')) +
      en(-176, 166, rodajaDeChile(22, '#c9361f')),
  }),
  'rollo-atun-picante': (azar) => ({
    fondo: alga,
    dibujo:
      pizarra(616, 400) +
      enFilas(azar, { relleno: ['#b92f3d', '#d9545c', '#a9c75a'], afuera: 'masago' }) +
      en(0, 0, en(-40, 172, wasabiYJengibre(azar), 0, 0.6)),
  }),
  'rollo-huerto': (azar) => ({
    fondo: lila,
    dibujo:
      tabla(616, 400, '#c79661', '#b28250') +
      enFilas(azar, { relleno: ['#a9c75a', '#f08a2c', '#fbf6e2', '#d43f2f'], afuera: 'alga' }),
  }),

  'nigiri-de-salmon': () => ({
    fondo: marea,
    dibujo:
      plato(300, porcelana) +
      en(-6, -64, nigiri(330, salmon.color, salmon.veta), -14) +
      en(6, 88, nigiri(330, salmon.color, salmon.veta), -14) +
      en(150, -160, hojaLarga(130, '#5c8f3c'), 60),
  }),
  'nigiri-de-atun': (azar) => ({
    fondo: arena,
    dibujo:
      pizarra(600, 420) +
      en(-128, 0, nigiri(300, atun.color, atun.veta), -72) +
      en(74, 0, nigiri(300, atun.color, atun.veta), -72) +
      en(222, 130, forma(mancha(azar, 32, 27, 0.12, 8), '#a3c266') + en(-6, -8, elipse(11, 6, '#c9dd97'))),
  }),
  'sashimi-mixto': (azar) => {
    // Slices at x -84, -30, 24 and 78, alternately 4 above and 4 below the line. The 74 degrees
    // turn each slice by itself; the fan as a whole gets a second, slight turn where it is placed.
    const abanico = (color: string, veta: string) =>
      repetir(4, (i) => en(-84 + i * 54, i % 2 ? 4 : -4, sashimi(132, color, veta), 74))
    return {
      fondo: coral,
      dibujo:
        tazon(
          288,
          gres.borde,
          '#46606b',
          picado(azar, 30, 220, 220, () => caja(74, 66, 16, '#ffffff', 'opacity=".42"')),
        ) +
        en(
          0,
          0,
          picado(azar, 20, 200, 60, () => tira(90, '#fffdf6', 5)),
        ) +
        en(-14, -124, abanico(salmon.color, salmon.veta), -6) +
        en(0, 6, abanico(atun.color, atun.veta), 2) +
        en(14, 134, abanico('#f4e3cd', '#fffaf0'), 8) +
        en(-206, 64, hojaLarga(150, '#4f8a34'), -24) +
        en(196, -74, rodajaDeCitrico(42, '#d9b62c', '#f4e07a')),
    }
  },

  // The base wavers by 2 percent around 226, so its points stay between about 221 and 231, within
  // the 235 that `tazon` shades at this size. The chopsticks are joined after the bowl and
  // therefore lie over its rim.
  yakimeshi: (azar) => ({
    fondo: noche,
    dibujo:
      tazon(
        280,
        '#b8452f',
        '#d8674c',
        forma(mancha(azar, 226, 226, 0.02, 14), '#e2b870') +
          picado(azar, 96, 208, 208, () => elipse(17, 8, azar.elegir(['#f3dba6', '#f8e8c2', '#ebc987']))) +
          picado(azar, 16, 190, 190, () => disco(13, '#6d9c3c') + en(-3, -4, disco(4, '#a6cc72'))) +
          picado(azar, 16, 190, 190, () => cubito(23, '#ea7d2c')) +
          picado(azar, 10, 180, 180, () => forma(mancha(azar, 26, 17, 0.2, 7), '#f7d04f')) +
          rueda(4, 92, () => camaron(46), -50) +
          conAjonjoli(azar, 180, 180),
      ) + en(150, 226, palillos(420, '#3a4b52'), -24),
  }),
  'poke-marea': (azar) => {
    // The shade is picked inside the callback, so the cubes of one mound differ; picked outside,
    // all of them would share one colour.
    const monton = (color: string, otro: string) =>
      picado(azar, 9, 56, 50, () => cubito(42, azar.elegir([color, otro])))
    // The rice comes first because the rest lies on it. The six round slices stand 34 apart with a
    // radius of 36, so each covers part of the one before. Their y is -6 times the distance from
    // the middle of the row, -15 for i = 0 and -3 for i = 2, which lifts the ends to follow the
    // curve of the bowl.
    return {
      fondo: niebla,
      dibujo: tazon(
        290,
        gres.borde,
        gres.fondo,
        arrozBlanco(azar, 236) +
          en(-112, -104, monton('#f4814f', '#f79a6e')) +
          en(118, -98, monton('#f5b32e', '#f8c75a')) +
          en(
            150,
            46,
            picado(azar, 11, 50, 62, () => disco(19, '#7fae45') + en(-4, -5, elipse(7, 4, '#bcd98a'))),
          ) +
          en(
            -152,
            44,
            repetir(4, (i) => en(-6 + i * 6, -48 + i * 32, rebanadaDeAguacate(126), -8)),
          ) +
          en(
            4,
            156,
            repetir(6, (i) =>
              en(
                -90 + i * 34,
                Math.abs(i - 2.5) * -6,
                disco(36, '#4b8a34') + disco(32, '#dcebb5') + rueda(6, 13, () => elipse(3, 6, '#a9c98a')),
              ),
            ),
          ) +
          en(0, -8, disco(50, '#e06a24') + picado(azar, 26, 42, 42, () => disco(7, '#f59a55'))) +
          picado(azar, 6, 170, 170, () => caja(64, 9, 2, '#233a33')) +
          conAjonjoli(azar, 190, 190),
      ),
    }
  },
  'ramen-de-la-casa': (azar) => {
    // Built once and placed twice, so both slices are identical; nothing in it draws from `azar`.
    // The lower disc is 8 wider in radius and shows as a rim.
    const chashu =
      disco(66, '#9a5a34') +
      disco(58, '#dca077') +
      linea('M-34 -10Q0 -40 34 -6M-30 20Q2 -4 30 24', '#f6dcc0', 11)
    // At radius 294 the inside of the bowl reaches 264.6 and the broth 248, which leaves a ring of
    // wall about 17 wide. The noodles precede the toppings so as not to bury them.
    return {
      fondo: coral,
      dibujo:
        tazon(
          294,
          '#24404a',
          '#e9dcc0',
          disco(248, '#cf9146') +
            en(10, 20, fideos(azar, 176, '#f4d78a', '#cf9146')) +
            en(176, -96, caja(150, 116, 6, '#1f342e') + linea('M-56 -30H56M-56 6H56', '#34534a', 4), 24) +
            en(-132, -70, chashu) +
            en(-74, -140, chashu) +
            en(118, 84, huevoCocido(70), 20) +
            en(-104, 98, naruto(56)) +
            picado(azar, 22, 190, 190, () => disco(10, '#5c9a3c') + disco(5, '#d9ecb4')) +
            picado(azar, 9, 200, 200, () => disco(13, '#ffffff', 'opacity=".22"')),
        ) + en(30, 238, palillos(470), -12),
    }
  },
  'yakisoba-de-pollo': (azar) => ({
    fondo: alga,
    dibujo:
      plato(304, gres) +
      en(0, 0, fideos(azar, 212, '#b9733a', '#7d4520')) +
      picado(azar, 9, 170, 170, () =>
        guiso(azar, 40, 26, { fondo: '#b9763a', trozos: ['#ecc48c', '#e0b072'], tamano: 20 }),
      ) +
      picado(azar, 12, 180, 180, () => caja(62, 13, 6, '#ea7d2c')) +
      picado(azar, 11, 180, 180, () =>
        forma(mancha(azar, 30, 17, 0.2, 7), azar.elegir(['#8fbc58', '#c9dfa0'])),
      ) +
      picado(azar, 8, 180, 180, () => rodajaDeChile(19, '#c9361f')) +
      conAjonjoli(azar, 180, 180),
  }),

  'charola-marea': (azar) => ({
    fondo: marea,
    dibujo:
      tabla(622, 600, '#a9683c', '#935631') +
      en(0, -194, rolloLargo(azar, 8, deSalmon), 0, 1.12) +
      en(0, -46, rolloLargo(azar, 8, deAguacate) + chorro(480, 74, 8, '#3d1a10', 10), 0, 1.12) +
      en(0, 102, rolloLargo(azar, 8, deAtun) + conAjonjoli(azar, 220, 40), 0, 1.12) +
      en(-204, 228, wasabiYJengibre(azar)) +
      en(130, 232, palillos(310), -2),
  }),

  'mochis-de-temporada': () => ({
    fondo: lila,
    dibujo:
      plato(296, porcelana) +
      en(-96, -64, mochi(104, '#f2b0c0', '#fbdbe2')) +
      en(104, -56, mochi(104, '#b1cc88', '#d9e8be')) +
      en(0, 106, mochi(104, '#f2dfb8', '#fffaf0')) +
      en(186, 136, hojaLarga(110, '#5c8f3c'), 40),
  }),
  'helado-tempura': (azar) => ({
    fondo: noche,
    dibujo:
      plato(296, { borde: '#d9a55a', fondo: '#f0c987' }) +
      en(10, 22, disco(158, '#00000033')) +
      forma(mancha(azar, 158, 154, 0.045, 22), '#cf8a35') +
      picado(azar, 40, 136, 132, () =>
        forma(mancha(azar, 16, 10, 0.3, 6), azar.elegir(['#eab765', '#dd9d48', '#f4cd88'])),
      ) +
      chorro(270, 130, 5, '#43200f', 16) +
      en(
        126,
        122,
        disco(44, '#c9284a') +
          en(-12, -14, elipse(13, 8, '#f08fa8')) +
          linea('M4 -34Q22 -66 46 -72', '#5c8f3c', 7),
      ) +
      en(-150, 130, hojaDeCilantro(54, '#5c9a3c'), -30),
  }),

  'te-verde-con-yuzu': (azar) => ({
    fondo: niebla,
    mesa: '#b3c6c0',
    dibujo: bebida(
      vaso(azar, { arriba: 108, abajo: 92, alto: 390, liquido: '#b9c95c', fondo: '#8fa83c' }) +
        en(-92, -182, rodajaDeCitrico(54, '#d9b62c', '#f4e07a')) +
        en(64, -200, hojaLarga(96, '#5c8f3c'), 24),
    ),
  }),
  'limonada-de-lichi': (azar) => ({
    fondo: coral,
    mesa: '#c96247',
    dibujo: bebida(
      en(40, -126, popote(120, '#24404a')) +
        vaso(azar, { arriba: 112, abajo: 82, alto: 390, liquido: '#f6e4e4', fondo: '#eaa0ac', hielos: 4 }) +
        en(
          -84,
          -178,
          disco(38, '#d9546c') + en(-8, -10, disco(26, '#fbeeee')) + en(-14, -18, elipse(9, 6, '#ffffff')),
        ) +
        en(76, -190, rodajaDeCitrico(40)),
    ),
  }),
  'cerveza-clara': () => ({
    fondo: marea,
    mesa: '#1f4a54',
    dibujo: bebida(botella({ vidrio: '#4b7f3c', etiqueta: '#f6f1e2', emblema: '#d9452a', tapa: '#e2c14a' })),
  }),
  'salsa-de-anguila-extra': (azar) => ({
    fondo: arena,
    dibujo:
      pizarra(430, 430) + en(0, 0, salsera(160, '#35160c', '#e9e2d2')) + en(0, 0, conAjonjoli(azar, 90, 90)),
  }),
}
