import { Hono } from "hono";
import { cors } from "hono/cors";

import { settings } from "#common/settings.ts";
import page from "#localservice/pages/survey.html?raw";
import { subject } from "#localservice/subject.ts";

import look from "#localservice/pages/survey.css?raw";

/** The program asks for these after its start and after each live. */
const IDS = ["2824", "3434", "4041"];

/** What hosts are asked in a corner of their window. Nothing, until the control page has a question. */
const surveysSubject = subject({
  title: "Surveys",
  open() {
    const questions = new Map<string, string>();
    const opinions: { id: string; stars: number; text: string }[] = [];

    const site = new Hono();
    site.use("/survey/*", cors({ origin: (origin) => origin, credentials: true }));
    site.get("/survey/:id", (c) =>
      questions.has(c.req.param("id")) ? c.html(page) : c.body(null, 204),
    );
    site.get("/survey/:id/question", (c) => c.text(questions.get(c.req.param("id")) ?? ""));
    site.post("/survey/:id", async (c) => {
      const { stars = 0, text = "" } = await c.req.json<{ stars?: number; text?: string }>();
      opinions.push({ id: c.req.param("id"), stars, text });
      questions.delete(c.req.param("id")); // nobody is asked twice
      return c.json({});
    });
    const style = new Hono();
    style.get("/survey/3.0.15/index.css", (c) =>
      c.body(look, 200, { "Content-Type": "text/css; charset=utf-8" }),
    );

    return {
      sites: [
        [settings.experienceTrackerAddress, site],
        [settings.contentAddress, style],
      ],
      switches: {
        askHosts: ({ id, question }: { id: string; question: string }) => {
          questions.set(id, question);
        },
        opinions: () => opinions,
      },
      buttons: [
        {
          text: "Ask",
          switch: "askHosts",
          fields: {
            id: { label: "In the survey", options: IDS },
            question: { label: "hosts", value: "今天直播用得顺手吗？", required: true },
          },
        },
      ],
    };
  },
});
export default surveysSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    surveys: typeof surveysSubject;
  }
}
