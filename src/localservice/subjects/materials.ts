import { Hono } from "hono";
import { cors } from "hono/cors";

import { colourLooks } from "#common/colourLooks.ts";
import { settings } from "#common/settings.ts";
import {
  SOUND_LIBRARY,
  soundCategories,
  soundRecipes,
  soundsOf,
} from "#localservice/ambientSounds.ts";
import { beautyIcon } from "#localservice/looks/beautyIcons.ts";
import { effectPictures } from "#localservice/looks/cameraEffects.ts";
import { colourPicture } from "#localservice/looks/colourLooks.ts";
import { categoriesOf, entryOf, materialsOf } from "#localservice/looks/libraries.ts";
import { madeMedia } from "#localservice/sites/madeMedia.ts";
import { subject } from "#localservice/subject.ts";

const SVG = { "Content-Type": "image/svg+xml" };

/** The libraries that the service offers: makeup, colours, props and sounds, all made when they are fetched. */
const materialsSubject = subject({
  title: "Materials",
  open: ({ folder }) => ({
    answers: {
      listMaterialCategories: ({ materialGroupId }) => ({
        categoryList:
          materialGroupId === SOUND_LIBRARY ? soundCategories : categoriesOf(materialGroupId),
      }),
      listMaterials: ({ materialGroupId, materialCategoryId }) => ({
        materialList:
          materialGroupId === SOUND_LIBRARY
            ? soundsOf(materialCategoryId)
            : materialsOf(materialCategoryId),
      }),
      listOrvpaiCategories: ({ templateId }) => ({ model: categoriesOf(templateId) }),
      listOrvpaiMaterials: ({ categoryId }) => ({ model: materialsOf(categoryId) }),
      fetchMaterialCenterScenes: {
        data: [
          {
            bizScene: {
              isEnabled: true,
              detail: { value: "greenScreenCard", name: "绿幕背景", type: 1 },
            },
          },
        ],
      },
    },
    sites: [
      [settings.contentAddress, materialSite()],
      [settings.contentAddress, madeMedia(folder, "sounds", soundRecipes)],
    ],
  }),
});
export default materialsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    materials: typeof materialsSubject;
  }
}

function materialSite(): Hono {
  const site = new Hono();
  site.use("/material/*", cors());
  site.get("/material/:tid/picture.svg", (c) => {
    const picture = entryOf(c.req.param("tid"))?.picture;
    return picture ? c.body(picture, 200, SVG) : c.notFound();
  });
  site.get("/material/:tid/:file{content\\.(zip|png)}", async (c) => {
    const entry = entryOf(c.req.param("tid"));
    if (!entry) return c.notFound();
    const type = entry.kind === "zip" ? "application/zip" : "image/png";
    return c.body(await entry.resource(), 200, { "Content-Type": type });
  });
  site.get("/picture/clut/:file{\\d\\.png}", (c) => {
    const style = colourLooks[Number.parseInt(c.req.param("file"), 10) - 1];
    return style ? c.body(colourPicture(style), 200, SVG) : c.notFound();
  });
  site.get("/picture/beauty/:file{.+\\.png}", (c) => {
    const [name = "", chosen] = c.req
      .param("file")
      .replace(/\.png$/, "")
      .split("-");
    const icon = beautyIcon(name, chosen === "checked");
    return icon ? c.body(icon, 200, SVG) : c.notFound();
  });
  site.get("/picture/effect/:name{[a-z]+\\.svg}", (c) => {
    const picture = effectPictures[c.req.param("name").replace(".svg", "")];
    return picture ? c.body(picture, 200, SVG) : c.notFound();
  });
  return site;
}
